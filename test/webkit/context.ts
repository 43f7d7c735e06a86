import { EventEmitter } from 'node:events'
import { prepareWorld } from './in_page'
import { Network, type Pattern, type Request, type Route } from './network'
import { forgetNews } from './old_iphone'
import { call, Page, type Source, waitForEvent } from './page'
import type { News, Screen } from './screen'

type Binding = (source: { page: Page }, given: unknown) => unknown

/** A phone: its pages, and what they share. */
export class Context extends EventEmitter {
  readonly network = new Network(this)
  /** How long its user waits for anything, in ms. */
  patience = 30_000
  #id = 0
  readonly #pages = new Map<number, Page>()
  readonly #bindings = new Map<string, Binding>()

  constructor(readonly screen: Screen) {
    super()
    this.setMaxListeners(0)
  }

  async open(language: string): Promise<this> {
    this.#id = await this.screen.ask('context', { proxy: await this.network.open(), language })
    this.screen.on('news', this.#hear)
    await this.#addScript(prepareWorld, 'tests')
    await this.addInitScript(forgetNews)
    return this
  }

  async close(): Promise<void> {
    await this.screen.ask('close_context', { context: this.#id })
    this.screen.off('news', this.#hear)
    this.network.close()
    this.emit('close')
  }

  #hear = ({ event, page: id, context, url = '', ...details }: News): void => {
    if (event === 'page' && context === this.#id) this.#add(new Page(this, id, url))
    const page = this.#pages.get(id)
    if (event === 'closed') this.#pages.delete(id)
    if (page && event === 'call') this.#answer(page, details as Call)
    else page?.hear(event, url)
  }

  #add(page: Page): Page {
    this.#pages.set(page.id, page)
    this.emit('page', page)
    return page
  }
  newPage = async () => this.#add(new Page(this, await this.screen.ask('page', { context: this.#id })))
  pages = () => [...this.#pages.values()]

  #addScript = (source: string, world: string | null = null) =>
    this.screen.ask('add_script', { context: this.#id, source, world })
  addInitScript = (job: Source, given?: unknown) => this.#addScript(call(job, given))

  /** A function for the pages that runs here. */
  async exposeBinding(name: string, binding: Binding): Promise<void> {
    this.#bindings.set(name, binding)
    await this.screen.ask('add_function', { context: this.#id, name })
    // The shell below the app puts something else in the place of `webkit`.
    await this.#addScript(
      `{ const here = webkit.messageHandlers.${name}; ${name} = (given) => here.postMessage(given) }`,
    )
  }
  async #answer(page: Page, { name, call, given }: Call): Promise<void> {
    const value = await this.#bindings.get(name)?.({ page }, JSON.parse(given))
    await this.screen.ask('reply', { call, value: JSON.stringify(value) ?? 'null' })
  }

  setDefaultTimeout(time: number): void {
    this.patience = time
  }
  waitForEvent = (event: string, { predicate }: { predicate?: (one: never) => boolean } = {}) =>
    waitForEvent(this, event, this.patience, predicate)

  request = { fetch: (request: Request) => request.send() }
  route = (pattern: Pattern, handler: (route: Route) => unknown) => this.network.route(this, pattern, handler)
  unrouteAll = () => this.network.unroute(this)

  /** What only WebKit does, while other apps are in front. */
  loseDatabases = () => this.screen.ask('lose_databases', {})

  async setOffline(isOffline: boolean): Promise<void> {
    this.network.isOffline = isOffline
    const tell = `Object.defineProperty(navigator, 'onLine', { configurable: true, value: ${!isOffline} })`
    await this.addInitScript(tell)
    const event = isOffline ? 'offline' : 'online'
    await Promise.all(this.pages().map((page) => page.run(`(${tell}, dispatchEvent(new Event('${event}')))`)))
  }

  /** What journeys ask of Chromium's own tools. */
  newCDPSession = async (page: Page) => ({
    send: async (command: string, { type, touchPoints: [point] = [] }: Touch) => {
      if (command === 'Storage.clearDataForOrigin') return this.screen.ask('clear', { context: this.#id })
      await page.touch(({ touchStart: 'BEGIN', touchMove: 'UPDATE', touchEnd: 'END' } as const)[type], point)
    },
  })
}

interface Call {
  name: string
  call: number
  given: string
}

interface Touch {
  type: 'touchStart' | 'touchMove' | 'touchEnd'
  touchPoints?: { x: number; y: number }[]
}
