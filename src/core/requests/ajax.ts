import axios, { type AxiosError } from 'axios'
import { activeEnvironment, globalConfig } from '../config/global'
import { getDelegateeId } from '../current_user'
import { keyValues } from '../storage'
import { formFields } from './form_fields'
import { type Headers, sentHeaders } from './http'
import { pathOf } from './url_path'

/** What a failed request of the older layer rejects with. */
export interface OlderFailure {
  /** 0: no answer came. */
  status: number
  /** What the server says of the status, or "timeout", "abort", "error" or "parsererror". */
  statusText: string
  responseText?: string
  // biome-ignore lint/suspicious/noExplicitAny: whatever the server answered
  responseJSON?: any
  method: string
  /** Of the request, without host and query. */
  path: string
}

/** What the older layer adds to the headers of a caller. */
export function withSessionHeaders(given: Headers = {}): Headers {
  const token = keyValues.getItem('token')
  return {
    Authorization: token ? `Bearer ${token}` : undefined,
    AppVersion: globalConfig.app_version,
    ...given,
    delegatee: getDelegateeId() ?? given.delegatee,
  }
}

export interface AjaxRequest {
  /** A record travels as form fields, a form or a text as it is. */
  data?: unknown
  headers?: Headers
  contentType?: string
  /** "json", "text", or "blob" for raw bytes. */
  answerType?: string
  timeout?: number
}

const NO_CONTENT = 204
const FORM_ENCODED = 'application/x-www-form-urlencoded'

/** Sends a request as it is, without any handling of the session. */
export async function sendAjax<T>(type: string, url: string, request: AjaxRequest): Promise<T> {
  const { data, headers, contentType = FORM_ENCODED, answerType = 'json' } = request
  const body = typeof data === 'object' && data !== null && !(data instanceof FormData) ? formFields(data) : data
  const isQuery = type.toUpperCase() === 'GET' && body
  const fail = (failure: Pick<OlderFailure, 'status' | 'statusText'> & Partial<OlderFailure>) => {
    const complete: OlderFailure = { ...failure, method: type, path: pathOf(url) }
    return complete
  }
  const answer = await axios
    .request({
      method: type,
      url: isQuery ? `${url.trim()}${url.includes('?') ? '&' : '?'}${body}` : url.trim(),
      data: isQuery ? undefined : body,
      // The browser itself names the type of a multipart form.
      headers: sentHeaders({ 'Content-Type': typeof body === 'string' && !isQuery && contentType, ...headers }),
      timeout: request.timeout || activeEnvironment().timeout,
      responseType: answerType === 'blob' ? 'blob' : 'text',
      transformResponse: (text) => text,
    })
    .catch(({ code, response }: AxiosError<string>) => {
      if (!response) throw fail({ status: 0, statusText: code === 'ECONNABORTED' ? 'timeout' : 'error' })
      const { status, statusText, data: responseText } = response
      throw fail({ status, statusText, responseText, responseJSON: readJSON(responseText) })
    })

  if (answerType !== 'json') return answer.data
  if (answer.status === NO_CONTENT) return undefined as T
  const content = readJSON(answer.data)
  if (content === undefined) {
    throw fail({ status: answer.status, statusText: 'parsererror', responseText: answer.data })
  }
  return content
}

function readJSON(text: unknown) {
  try {
    return JSON.parse(text as string)
  } catch {
    return undefined
  }
}
