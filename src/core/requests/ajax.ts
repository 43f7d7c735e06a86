import $ from 'jquery'
import { activeEnvironment, globalConfig } from '../config/global'
import { getDelegateeId } from '../current_user'
import { keyValues } from '../storage'
import { type Headers, sentHeaders } from './http'
import { pathOf } from './url_path'

/** What a failed request of the older layer rejects with. */
export interface OlderFailure {
  /** 0: no answer came. */
  status: number
  /** What the server says of the status, or "timeout", "abort" or "parsererror". */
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

export interface AjaxRequest extends Omit<JQuery.AjaxSettings, 'data' | 'headers'> {
  data?: unknown
  headers?: Headers
}

/** Sends a request as it is, without any handling of the session. */
export function sendAjax<T>(type: string, url: string, { data, headers, ...settings }: AjaxRequest): Promise<T> {
  return new Promise((resolve, reject) => {
    $.ajax({
      ...settings,
      timeout: settings.timeout || activeEnvironment().timeout,
      type,
      url: url.trim(),
      data: data as JQuery.PlainObject,
      headers: sentHeaders(headers) as Record<string, string>,
      success: resolve,
      error: ({ status, statusText, responseText, responseJSON }, kind) => {
        const failure: OlderFailure = {
          status,
          statusText: kind === 'error' ? statusText : String(kind),
          responseText,
          responseJSON,
          method: type,
          path: pathOf(url),
        }
        reject(failure)
      },
    })
  })
}
