import { expect, onTestFinished, test, vi } from 'vitest'
import { whenIdle } from './idle'

/** Keeps the page busy for so many turns of 100 ms; timers come late. */
async function work(turns: number, log: string[]): Promise<void> {
  for (let turn = 0; turn < turns; turn += 1) {
    await new Promise((resolve) => setTimeout(resolve))
    const end = performance.now() + 100
    while (performance.now() < end);
  }
  log.push('busy')
}

test.each([
  ['waits for the end of the work at hand', undefined, ['busy', 'idle']],
  ['comes all the same when it has waited for long', 200, ['idle', 'busy']],
])('where the browser can’t tell that it is idle, the rest %s', async (_what, timeout, order) => {
  vi.stubGlobal('requestIdleCallback', undefined)
  onTestFinished(() => void vi.unstubAllGlobals())
  const log: string[] = []
  const busy = work(8, log)
  const idle = new Promise<void>((resolve) => {
    whenIdle(() => {
      log.push('idle')
      resolve()
    }, timeout)
  })
  await Promise.all([busy, idle])
  expect(log).toEqual(order)
})
