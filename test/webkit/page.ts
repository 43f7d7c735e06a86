import { EventEmitter, on } from 'node:events'
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { Context } from './context'
import type { Point } from './in_page'
import { Locator } from './locator'
import { fits, type Pattern, type Request, type Route } from './network'

interface File {
  name: string
  mimeType: string
  buffer: Buffer
}

const newFile = (name: string) => join(mkdtempSync(join(tmpdir(), 'webkit-')), name)

/** As the screen calls them. */
const keys: Record<string, string> = {
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  Enter: 'Return',
  Backspace: 'BackSpace',
  ' ': 'space',
}
const CONTROL = 4

export type Source = string | ((given: never) => unknown)

/** What `evaluate` and scripts for each page are given, as one expression. */
export const call = (job: Source, given: unknown): string =>
  typeof job === 'string' ? job : `(${job})(${JSON.stringify(given)})`

/** The first event that fits. */
export async function waitForEvent(
  from: EventEmitter,
  event: string,
  time: number,
  fits: (what: never) => boolean = () => true,
): Promise<unknown> {
  for await (const [what] of on(from, event, { signal: AbortSignal.timeout(time) }))
    if (fits(what as never)) return what
}

export class Page extends EventEmitter {
  #isClosed = false
  readonly #all = new Locator(this)

  constructor(
    private readonly phone: Context,
    readonly id: number,
    private address = 'about:blank',
  ) {
    super()
    this.setMaxListeners(0)
  }

  /** What the screen tells of it. */
  hear(event: string, url: string): void {
    if (event === 'url') this.address = url
    if (event === 'chooser') this.emit('filechooser', { setFiles: (file: File) => this.#choose(file) })
    if (event === 'closed') {
      this.#isClosed = true
      this.unroute()
      this.emit('close', this)
    }
  }

  locator = this.#all.locator
  getByText = this.#all.getByText
  getByLabel = this.#all.getByLabel
  getByTitle = this.#all.getByTitle
  getByRole = this.#all.getByRole
  frameLocator = (frame: string) => new Locator(this, '', frame)

  context = () => this.phone
  url = () => this.address
  isClosed = () => this.#isClosed
  ask = (command: string, details = {}) => this.phone.screen.ask(command, { page: this.id, ...details })
  goto = (url: string) => this.ask('go', { url })
  goBack = () => this.ask('go_back')
  bringToFront = () => this.ask('come_to_front')
  close = async () => this.#isClosed || this.ask('close')

  async screenshot({ path = newFile('picture.png') } = {}): Promise<Buffer> {
    mkdirSync(dirname(path), { recursive: true })
    await this.ask('take_picture', { path: resolve(path) })
    return readFileSync(path)
  }

  async #choose({ name, mimeType, buffer }: File): Promise<void> {
    // The engine knows a file's type by its name alone.
    const path = newFile(name.includes('.') ? name : `${name}.${mimeType.split('/')[1]}`)
    writeFileSync(path, buffer)
    await this.ask('choose', { files: [path] })
  }

  /** In the world of the app, or in that of the tests. */
  // biome-ignore lint/suspicious/noExplicitAny: what the page answers
  async run(expression: string, world: 'tests' | null = null): Promise<any> {
    const found = await this.ask('run', { body: `return JSON.stringify(await ${expression})`, world })
    return found ? JSON.parse(found) : undefined
  }
  evaluate = (job: Source, given?: unknown) => this.run(call(job, given))
  addInitScript = (job: Source, given?: unknown) => this.ask('add_script', { source: call(job, given), world: null })

  /** Tries until nothing fails. */
  async until<Found>(what: string, job: (attempt: number) => Promise<Found>): Promise<Found> {
    const end = Date.now() + this.phone.patience
    for (let attempt = 0; ; attempt += 1)
      try {
        return await job(attempt)
      } catch (error) {
        if (this.#isClosed || Date.now() > end) throw new Error(`${what}: ${(error as Error).message}`)
        await pause(50)
      }
  }
  async waitForFunction(job: Source): Promise<void> {
    await this.until(String(job), async () => {
      if (!(await this.evaluate(job))) throw new Error('Not true')
    })
  }
  async waitForURL(pattern: Pattern): Promise<void> {
    // Its address is known before its document is there.
    await this.until(`Address ${pattern}`, async () => {
      const [address, state] = await this.run('[document.URL, document.readyState]')
      if (state !== 'complete' || !fits(pattern, address)) throw new Error(`${address} is ${state}`)
    })
  }
  waitForTimeout = (time: number) => pause(time)
  waitForEvent = (event: string) => waitForEvent(this, event, this.phone.patience)
  waitForResponse = (pattern: RegExp) =>
    waitForEvent(this, 'response', this.phone.patience, (one: Request) => pattern.test(one.url()))

  route = (pattern: Pattern, handler: (route: Route) => unknown) => this.phone.network.route(this, pattern, handler)
  unroute = () => this.phone.network.unroute(this)

  /** What was sent to the page before has arrived by then. */
  #arrives = () => this.run('0', 'tests').catch(() => undefined)

  async #strike(name: string, state = 0): Promise<void> {
    for (const type of ['PRESS', 'RELEASE']) {
      await this.ask('key', { type, name: keys[name] ?? name, state })
      await this.#arrives()
    }
  }
  keyboard = {
    press: (combination: string) => {
      const [key = '', modifier] = combination.split('+').reverse()
      return modifier ? this.#strike(key.toLowerCase(), CONTROL) : this.#strike(key)
    },
    type: async (text: string) => {
      for (const letter of text) await this.#strike(letter)
    },
  }

  #finger: Point = { x: 0, y: 0 }
  /** Without a point: where the finger is. */
  async touch(type: 'BEGIN' | 'UPDATE' | 'END', point = this.#finger): Promise<void> {
    this.#finger = point
    await this.ask('touch', { type, ...point })
    await this.#arrives()
  }
  touchscreen = {
    tap: async (x: number, y: number) => {
      await this.touch('BEGIN', { x, y })
      await this.touch('END')
    },
  }
}
