import { expect, test } from 'vitest'
import { useAccount } from '../core/files/account'
import { inTurnToSend } from './uploads'

test('what somebody has left behind on a slow line holds up nobody but themselves', async () => {
  const order: string[] = []
  const send = (name: string, until?: Promise<unknown>) =>
    inTurnToSend(async () => {
      await until
      order.push(name)
    })
  let answer = (): void => undefined
  const slow = new Promise<void>((resolve) => {
    answer = resolve
  })
  useAccount('https://api.test', 1, 'ana@company.test')
  const own = [send('first', slow), send('second')]
  useAccount('https://api.test', 2, 'eva@company.test')
  await send('of the next person')
  answer()
  await Promise.all(own)
  expect(order).toEqual(['of the next person', 'first', 'second'])
})
