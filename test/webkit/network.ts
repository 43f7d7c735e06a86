import { once } from 'node:events'
import http, { type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import type { Context } from './context'

export type Pattern = string | RegExp

/** Addresses are told whole, or by their end: `**` stands for the rest. */
export const fits = (pattern: Pattern, url: string): boolean => {
  if (pattern instanceof RegExp) return pattern.test(url)
  return pattern.startsWith('**') ? url.endsWith(pattern.slice(2)) : url === new URL(pattern).href
}

/** What is lost on a connection that was used before would be asked for once more. */
const forOne = { connection: 'close' }

export class Request {
  constructor(
    readonly message: IncomingMessage,
    readonly body: Buffer,
    readonly phone: Context,
  ) {}
  url = () => this.message.url!
  method = () => this.message.method!
  postData = () => this.body.toString()
  frame = () => ({ page: () => this.phone.pages().find((page) => page.url() === this.message.headers.referer) })

  /** Its answer, from where it leads. */
  async send(signal?: AbortSignal): Promise<IncomingMessage> {
    const headers = { ...this.message.headers, ...forOne }
    const onward = http.request(this.url(), { method: this.method(), headers, signal })
    // Whoever has closed the app waits for no answer.
    onward.on('error', () => undefined).end(this.body)
    const [answer] = await once(onward, 'response')
    return answer
  }
}

export interface Route {
  request(): Request
  continue(): Promise<void>
  abort(): Promise<void>
  fulfill(answer: { status: number; json: object }): Promise<void>
}

interface Rule {
  /** The page that has set it, or the phone. */
  owner: object
  pattern: Pattern
  handler: (route: Route) => unknown
}

/** The line of a phone: a proxy that lets tests see, change and cut what goes through. */
export class Network {
  isOffline = false
  #rules: Rule[] = []
  readonly #server = http.createServer((message, answer) => this.#pass(message, answer))

  constructor(private readonly phone: Context) {}

  async open(): Promise<string> {
    await once(this.#server.listen(0, '127.0.0.1'), 'listening')
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`
  }

  close(): void {
    this.#server.closeAllConnections()
    this.#server.close()
  }

  /** The newest counts. */
  route(owner: object, pattern: Pattern, handler: Rule['handler']): void {
    this.#rules.unshift({ owner, pattern, handler })
  }

  unroute(owner: object): void {
    this.#rules = this.#rules.filter((rule) => rule.owner !== owner)
  }

  async #pass(message: IncomingMessage, answer: ServerResponse): Promise<void> {
    const request = new Request(message, await buffer(message), this.phone)
    const end = new AbortController()
    answer.on('close', () => end.abort())
    const tell = (event: string) => {
      for (const one of [this.phone, ...this.phone.pages()]) one.emit(event, request)
    }
    const abort = async () => {
      answer.destroy()
      tell('requestfailed')
    }
    const goOn = async () => {
      try {
        if (this.isOffline) throw new Error('No network')
        const received = await request.send(end.signal)
        answer.writeHead(received.statusCode!, { ...received.headers, ...forOne })
        await pipeline(received, answer)
        tell('response')
        tell('requestfinished')
      } catch {
        await abort()
      }
    }
    const fulfill = async ({ status, json }: { status: number; json: object }) => {
      const headers = { ...forOne, 'content-type': 'application/json', 'access-control-allow-origin': '*' }
      answer.writeHead(status, headers).end(JSON.stringify(json))
    }
    const rule = this.#rules.find(({ pattern }) => fits(pattern, request.url()))
    if (rule) await rule.handler({ request: () => request, continue: goOn, abort, fulfill })
    else await goOn()
  }
}
