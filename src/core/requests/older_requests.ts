import { getActiveCompanyId, getCurrentHost } from '../current_user'
import { watchSession } from '../session_at_work'
import { keyValues } from '../storage'
import { type AjaxRequest, type OlderFailure, sendAjax, withSessionHeaders } from './ajax'
import type { Answer } from './api_provider'
import { type Headers, type HttpAnswer, RequestFailure, sendHttp } from './http'
import { handleFailure, renewTokenAfter } from './older_refusals'
import { noteRefusal, parkedAction } from './parked_action'

export type { OlderFailure } from './ajax'

async function sendToApi<T>(type: string, path: string, request: AjaxRequest): Promise<T> {
  const headers = withSessionHeaders(request.headers)
  const sent = { token: keyValues.getItem('token'), delegatee: headers.delegatee, action: parkedAction() }
  const refuseIfEnded = watchSession()
  let answer: T
  try {
    answer = await sendAjax<T>(type, getCurrentHost() + path, { ...request, headers })
  } catch (failure) {
    handleFailure(failure as OlderFailure, sent)
    throw failure
  }
  refuseIfEnded()
  return answer
}

const authorization = () => ({ Authorization: `Bearer ${keyValues.getItem('token')}` })

/** The older way of talking to the API; see `apiProvider` for the newer. */
export const App = {
  /** A record as body travels as form fields: "a[b]=", "a[]=", "a[0][b]=". */
  cargarAjax<T = Answer>(
    type: string,
    path: string,
    body?: unknown,
    headers?: Headers,
    contentType?: string,
    answerType?: string,
    timeout?: number,
  ): Promise<T> {
    return sendToApi(type, path, { data: body, headers, contentType, answerType, timeout })
  },

  /** Asked for once more when its token has expired: a picture has no action that could run again. */
  async downloadFile(path: string): Promise<Blob> {
    const token = keyValues.getItem('token')
    const load = () =>
      sendAjax<Blob>('GET', getCurrentHost() + path, {
        headers: authorization(),
        answerType: 'blob',
      })
    try {
      return await load()
    } catch (failure) {
      if (await renewTokenAfter(failure as OlderFailure, token)) return load()
      handleFailure(failure as OlderFailure, { token })
      throw failure
    }
  },

  /** Its caller handles a refusal: `refreshToken` for a 401, a logout for a 403. */
  async downloadFile2(path: string, body: unknown, company = getActiveCompanyId()): Promise<HttpAnswer<Blob>> {
    const action = parkedAction()
    try {
      return await sendHttp<Blob>({
        method: 'POST',
        url: (getCurrentHost() + path).trim(),
        headers: { ...authorization(), company },
        data: body,
        timeout: 0,
        responseType: 'blob',
      })
    } catch (failure) {
      if (failure instanceof RequestFailure && failure.status === 401) noteRefusal(action)
      throw failure
    }
  },

  /** For other services: nothing of the session travels, and their refusals don't touch it. */
  loadExternalAjax<T = unknown>(
    type: string,
    url: string,
    body?: unknown,
    headers?: Headers,
    contentType?: string,
    answerType?: string,
    timeout?: number,
  ): Promise<T> {
    return sendAjax(type, url, { data: body, headers, contentType, answerType, timeout })
  },
}
