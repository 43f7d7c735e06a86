import axios, { type AxiosError, type ResponseType } from 'axios'
import { omit, pickBy } from 'lodash-es'
import { activeEnvironment } from '../config/global'
import { pathOf } from './url_path'

/** A header that is false or absent is not sent. */
export type Headers = Record<string, string | number | false | undefined>

export interface HttpRequest {
  method: string
  url: string
  headers?: Headers
  data?: unknown
  /** Milliseconds; 0 for none, the environment's when absent. */
  timeout?: number
  responseType?: ResponseType
}

export interface HttpAnswer<T> {
  status: number
  headers: unknown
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
  readonly data?: unknown

  constructor(request: HttpRequest, { message, response }: Pick<AxiosError, 'message' | 'response'>) {
    super(message)
    this.method = request.method
    this.path = pathOf(request.url)
    this.url = response ? (response.request?.responseURL ?? request.url) : ''
    this.headers = omit(request.headers, 'Authorization')
    this.status = response?.status
    this.data = response?.data
  }
}

export const sentHeaders = (headers: Headers = {}) =>
  pickBy(headers, (value) => value !== false && value !== undefined) as Record<string, string | number>

/** Sends a request as it is, without any handling of the session. */
export async function sendHttp<T>(request: HttpRequest): Promise<HttpAnswer<T>> {
  const { method, url, data, responseType, timeout = activeEnvironment().timeout } = request
  const headers = sentHeaders(request.headers)
  try {
    return await axios.request<T>({ method, url, headers, data, timeout, responseType })
  } catch (error) {
    throw new RequestFailure({ ...request, headers }, error as AxiosError)
  }
}
