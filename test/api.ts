import { afterAll, beforeAll, vi } from 'vitest'
import { cdp } from 'vitest/browser'

/** A request that the page has sent. */
export interface Received {
  method: string
  path: string
  headers: Record<string, string>
  body: string
}

export interface Reply {
  status?: number
  /** A record travels as JSON, markup as a page. */
  body?: unknown
}

export type Api = (request: Received) => Reply | Promise<Reply>

interface Paused {
  requestId: string
  request: { method: string; url: string; headers: Record<string, string>; postData?: string }
}

interface Browser {
  on(event: 'Fetch.requestPaused', listener: (paused: Paused) => void): void
  send(method: string, params?: object): Promise<unknown>
}

let api: Api = () => ({ status: 404 })
let received: Received[] = []

const browser = cdp() as unknown as Browser

beforeAll(async () => {
  // The first call opens the line to the browser; only then do the next ones share it.
  await browser.send('Fetch.disable')
  browser.on('Fetch.requestPaused', reply)
  const patterns = ['*/api/*', '*/oauth/*', '*/sandbox/*'].map((urlPattern) => ({ urlPattern }))
  await browser.send('Fetch.enable', { patterns })
})

// The next test file shares the page, and nobody would answer here.
afterAll(() => browser.send('Fetch.disable'))

/** Waits for what a request brings about; a busy machine takes its time. */
export const until = <T>(condition: () => T) => vi.waitUntil(condition, { timeout: 30_000 })

/** Answers what the page asks of the API and the sandbox, behind the browser's own network layer. */
export function serveApi(answer: Api): Received[] {
  api = answer
  received = []
  return received
}

async function reply({ requestId, request }: Paused): Promise<void> {
  const { pathname, search } = new URL(request.url)
  const { method, headers, postData = '' } = request
  const seen = { method, path: pathname + search, headers, body: postData }
  received.push(seen)
  const { status = 200, body = '' } = await answerTo(seen)
  const isText = typeof body === 'string'
  const type = !isText ? 'application/json' : body.startsWith('<') ? 'text/html' : 'text/plain'
  const bytes = new TextEncoder().encode(isText ? body : JSON.stringify(body))
  const answer = {
    requestId,
    responseCode: status,
    responseHeaders: [{ name: 'content-type', value: type }],
    body: btoa(String.fromCharCode(...bytes)),
  }
  // It fails for a request that nobody waits for any more.
  await browser.send('Fetch.fulfillRequest', answer).catch(() => {})
}

/** A fault of the test shows as an answer, not as a request that never ends. */
async function answerTo(request: Received): Promise<Reply> {
  try {
    return await api(request)
  } catch (error) {
    return { status: 500, body: String(error) }
  }
}
