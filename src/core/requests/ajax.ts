import { globalConfig } from '../config/global'
import { getDelegateeId } from '../current_user'
import { keyValues } from '../storage'
import { formFields } from './form_fields'
import { type Headers, type RequestFailure, readJSON, sendHttp } from './http'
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
  const { data, contentType = FORM_ENCODED, answerType = 'json', timeout } = request
  const body = typeof data === 'object' && data !== null && !(data instanceof FormData) ? formFields(data) : data
  const isQuery = type.toUpperCase() === 'GET'
  // The browser itself names the type of a multipart form.
  const headers = { 'Content-Type': typeof body === 'string' && !isQuery && contentType, ...request.headers }
  const named = { method: type, path: pathOf(url) }

  const answer = await sendHttp<string>({
    method: type,
    url: isQuery && body ? `${url.trim()}${url.includes('?') ? '&' : '?'}${body}` : url.trim(),
    data: body,
    headers,
    timeout: timeout || undefined,
    responseType: answerType === 'blob' ? 'blob' : 'text',
  }).catch(({ status = 0, statusText, data, isTimeout }: RequestFailure) => {
    // Where raw bytes were asked for, the words of a refusal come read already.
    const responseText = typeof data === 'object' ? JSON.stringify(data) : (data as string | undefined)
    const failure: OlderFailure = {
      ...named,
      status,
      statusText: statusText ?? (isTimeout ? 'timeout' : 'error'),
      responseText,
      responseJSON: readJSON(responseText ?? ''),
    }
    throw failure
  })

  if (answerType !== 'json') return answer.data as T
  if (answer.status === NO_CONTENT) return undefined as T
  const content = readJSON(answer.data)
  if (content !== undefined) return content
  const failure: OlderFailure = {
    ...named,
    status: answer.status,
    statusText: 'parsererror',
    responseText: answer.data,
  }
  throw failure
}
