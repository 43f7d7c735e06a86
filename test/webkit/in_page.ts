import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { runInNewContext } from 'node:vm'

/** What is used of the script by which Playwright finds elements in a page. */
export interface Finder {
  parseSelector(selector: string): object
  querySelectorAll(selector: object, root: Document): HTMLElement[]
  elementState(element: Element | undefined, state: string, isFrameVisible: boolean): { matches: boolean }
  checkElementStates(element: Element, states: string[], isFrameVisible: boolean): Promise<unknown>
  expectHitTarget(point: Point, element: Element): 'done' | { hitTargetDescription: string }
  retarget(element: Element, behavior: 'button-link' | 'follow-label'): HTMLInputElement
  fill(element: Element, value: string): string
  selectOptions(element: Element, options: object[]): string | string[]
  dispatchEvent(element: Element, type: string): void
  ariaSnapshot(element: Element, options: object): string
}

export interface Point {
  x: number
  y: number
}

/** The package keeps it as a text within its own code. */
function finderScript(): string {
  const bundle = readFileSync(createRequire(import.meta.url).resolve('playwright-core/lib/coreBundle'), 'utf8')
  const [, text] = bundle.slice(bundle.indexOf('generated/injectedScriptSource.ts"()')).match(/ = ('.*');\n/) ?? []
  if (!text) throw new Error('playwright-core keeps the script that finds elements elsewhere')
  return runInNewContext(text)
}

/** Runs in frames: the page can't reach into those that come from elsewhere. */
function serveFrame(): void {
  addEventListener('message', async ({ data, ports }) => {
    // biome-ignore lint/security/noGlobalEval: the tests' own code
    if (data.forTests) ports[0]?.postMessage(await globalThis.eval(data.forTests))
  })
}

/** Has a frame do something. One that isn't ready, or can't do it yet, says nothing. */
export const askFrame = (frame: string, job: string): string => `new Promise((resolve, reject) => {
  const { port1, port2 } = new MessageChannel()
  port1.onmessage = ({ data }) => resolve(data)
  setTimeout(reject, 1000, new Error('The frame says nothing'))
  document.querySelector(${JSON.stringify(frame)}).contentWindow.postMessage({ forTests: ${JSON.stringify(job)} }, '*', [port2])
})`

const options = { sdkLanguage: 'javascript', testIdAttributeName: '', stableRafCount: 1, customEngines: [] }

/** For every page, in a world of the tests: the app sees nothing of it, and can change nothing there. */
export const prepareWorld = `
  const module = {}
  ${finderScript()}
  globalThis.finder = new (module.exports.InjectedScript())(window, ${JSON.stringify(options)})
  if (parent !== window) (${serveFrame})()`
