import { spawn } from 'node:child_process'
import { EventEmitter, once } from 'node:events'
import { join } from 'node:path'
import { createInterface } from 'node:readline'

// biome-ignore lint/suspicious/noExplicitAny: each command has its own
type Answer = any

/** Something that has happened to a page. */
export interface News {
  event: string
  page: number
  context?: number
  url?: string
}

/** The windows of a phone, which screen.py shows where nobody sees them. */
export class Screen extends EventEmitter {
  // What Debian's packages belong to: the first on the PATH may be another.
  readonly #program = spawn('/usr/bin/python3', [join(import.meta.dirname, 'screen.py')])
  readonly #waiting = new Map<number, { resolve(value: Answer): void; reject(error: Error): void }>()
  #last = 0
  #complaints = ''

  constructor() {
    super()
    this.setMaxListeners(0)
    createInterface({ input: this.#program.stdout }).on('line', (line) => this.#hear(JSON.parse(line)))
    this.#program.stderr.on('data', (text) => {
      this.#complaints = `${this.#complaints}${text}`.slice(-2000)
    })
    this.#program.on('exit', () => {
      const error = new Error(`The screen has gone. ${this.#complaints}`)
      for (const { reject } of this.#waiting.values()) reject(error)
      this.emit('error', error)
    })
  }

  static async open(): Promise<Screen> {
    const screen = new Screen()
    await once(screen, 'ready')
    return screen
  }

  #hear({ event, id, value, error, ...details }: Answer): void {
    if (event) return void this.emit(event === 'ready' ? event : 'news', { event, ...details })
    const waiting = this.#waiting.get(id)
    this.#waiting.delete(id)
    if (error) waiting?.reject(new Error(error))
    else waiting?.resolve(value)
  }

  ask(command: string, details: object): Promise<Answer> {
    this.#last += 1
    const id = this.#last
    this.#program.stdin.write(`${JSON.stringify({ id, command, ...details })}\n`)
    return new Promise((resolve, reject) => this.#waiting.set(id, { resolve, reject }))
  }
}
