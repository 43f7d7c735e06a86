import { activeEnvironment } from '../config/global'
import { lateFile } from '../late'
import { readJSON } from '../read_json'
import { noteServerTime } from '../server_time'
import { pathOf } from './url_path'

/** A header that is false or absent is not sent. */
export type Headers = Record<string, string | number | false | undefined>

export interface HttpRequest {
  method: string
  url: string
  headers?: Headers
  /** A record travels as JSON; a form or a text as it is. GET and HEAD send none. */
  data?: unknown
  /** Milliseconds; Infinity for none, the environment's when absent. */
  timeout?: number
  /** Gives the request up when it is aborted. */
  signal?: AbortSignal
  /** Without it, JSON is read where the answer holds some. */
  responseType?: 'blob'
}

export interface HttpAnswer<T> {
  status: number
  statusText: string
  headers: Record<string, string>
  /** Where the answer came from. */
  url: string
  data: T
}

/** What a failed request rejects with. */
export class RequestFailure extends Error {
  override name = 'RequestFailure'
  readonly method: string
  /** Of the request, without host and query. */
  readonly path: string
  /** Where the answer came from; empty when none came. */
  readonly url: string
  /** Those of the request, without the token. */
  readonly headers: Record<string, unknown>
  /** Absent when no answer came. */
  readonly status?: number
  readonly statusText?: string
  readonly data?: unknown
  /** No answer came in time. */
  readonly isTimeout: boolean
  /** The user knows of it. */
  isTold = false

  constructor(request: HttpRequest, answer?: HttpAnswer<unknown>, cause?: unknown) {
    const isTimeout = cause instanceof DOMException && cause.name === 'TimeoutError'
    super(answer ? `The server answered ${answer.status}` : isTimeout ? 'No answer came in time' : 'No answer came')
    this.method = request.method
    this.path = pathOf(request.url)
    this.url = answer?.url ?? ''
    const { Authorization, ...headers } = request.headers ?? {}
    this.headers = headers
    this.status = answer?.status
    this.statusText = answer?.statusText
    this.data = answer?.data
    this.isTimeout = isTimeout
  }
}

export const sentHeaders = (headers: Headers = {}) =>
  Object.fromEntries(Object.entries(headers).filter(([, value]) => value !== false && value !== undefined)) as Record<
    string,
    string
  >

const isRecord = (data: unknown) =>
  typeof data === 'object' && data !== null && ![FormData, URLSearchParams, Blob].some((kind) => data instanceof kind)

/** Sends a request as it is, without any handling of the session. */
export async function sendHttp<T>(request: HttpRequest): Promise<HttpAnswer<T>> {
  const { method, url, timeout = activeEnvironment().timeout } = request
  // The browser refuses to send a question that has a body.
  const data = /^(GET|HEAD)$/i.test(method) ? undefined : request.data
  const json = isRecord(data)
  const headers = sentHeaders({
    // Asked for anything, a server may answer a refused token with its login page.
    Accept: 'application/json, text/plain, */*',
    'Content-Type': json && 'application/json',
    ...request.headers,
    // Only the browser knows what parts the fields of a form, and it says so with their type.
    ...(data instanceof FormData && { 'Content-Type': undefined }),
  })
  const isTimed = timeout !== Number.POSITIVE_INFINITY
  const limits = limitedBy(request.signal, isTimed ? AbortSignal.timeout(timeout) : undefined)
  let answer: HttpAnswer<T>
  try {
    const response = await fetch(url, {
      method,
      headers,
      // The browser would keep its copies in the clear, also after the logout.
      cache: 'no-store',
      body: json ? JSON.stringify(data) : (data as BodyInit | undefined),
      signal: limits.signal,
    })
    noteServerTime(response.headers.get('date'))
    answer = {
      status: response.status,
      statusText: response.statusText,
      headers: Object.fromEntries(response.headers),
      url: response.url,
      data: (await contentOf(response, request.responseType)) as T,
    }
  } catch (cause) {
    throw new RequestFailure({ ...request, headers }, undefined, cause)
  } finally {
    limits.end()
  }
  if (answer.status < 200 || answer.status > 299) throw new RequestFailure({ ...request, headers }, answer)
  return answer
}

/** Whichever comes first ends a request. The oldest phones don't know `AbortSignal.any`. */
function limitedBy(...limits: (AbortSignal | undefined)[]) {
  const [request, over] = [new AbortController(), new AbortController()]
  for (const limit of limits) {
    const giveUp = () => request.abort(limit?.reason)
    if (limit?.aborted) giveUp()
    limit?.addEventListener('abort', giveUp, { signal: over.signal })
  }
  return { signal: request.signal, end: () => over.abort() }
}

export const loadLongAnswers = lateFile(() => import('./long_answers'))

async function readWhole(response: Response): Promise<[data: unknown, text: string]> {
  const text = await response.text()
  return [readJSON(text), text]
}

async function contentOf(response: Response, type: HttpRequest['responseType']) {
  // A refusal says why in words, whatever was asked for.
  if (type === 'blob' && response.ok) return response.blob()
  // A whole list can hold thousands of records.
  const isList = response.ok && response.url.includes('paginate=false')
  const [data, text] = isList ? await (await loadLongAnswers()).readListBitByBit(response) : await readWhole(response)
  // The page of a Wi-Fi that wants a click first, or of a gateway: nobody has looked at what was asked.
  const isPage = text !== '' && data === undefined && response.headers.get('content-type')?.startsWith('text/html')
  if (response.ok && isPage) throw new Error('A page came in place of the answer')
  return data ?? text
}
