import type { Answer } from './api_provider'
import { RequestFailure } from './http'

/** What the API has answered; throws the answer when it says that it could not do what was asked. */
export function dataOf<T>(answer: Partial<Answer<T>> | []): T {
  if (Array.isArray(answer) || answer?.status !== 'ok') throw answer
  return answer.data as T
}

export interface Failure {
  /** 0: no answer came; absent: it was no request that failed. */
  status?: number
  /** No answer came in time. */
  isTimeout?: boolean
  /** What the server said. */
  // biome-ignore lint/suspicious/noExplicitAny: whatever the server answered
  answer?: any
}

/**
 * What has been caught, in one form: a failed request, an answer that `dataOf` has refused, the end of a delegated session
 * ("delegatedLogout"), or a mistake of the app's own.
 */
export function failureOf(error: unknown): Failure {
  if (error instanceof RequestFailure) {
    return { status: error.status ?? 0, isTimeout: error.isTimeout, answer: error.data }
  }
  const { status } = (error ?? {}) as Partial<Answer>
  return typeof status === 'string' ? { status: 200, answer: error } : {}
}

/** The request layer has told the user already. */
export const isTold = (error: unknown): boolean => error instanceof RequestFailure && error.isTold

/** It has too much to do, or has waited too long for the request. */
const busy = [408, 429]

/** The server has looked at the request and said no: sent again as it is, it would be refused again. */
export function isRefusal(error: unknown): boolean {
  const { status = 0 } = failureOf(error)
  return status >= 400 && status < 500 && status !== 401 && !busy.includes(status)
}

/** The service itself has said no to a question, not a line, a token or the page of a Wi-Fi in its way. */
export const isDenied = (error: unknown): boolean => isRefusal(error) || failureOf(error).status === 200

/** The line or the service is down: nobody has looked at what was asked. */
export function isUnanswered(error: unknown): boolean {
  const { status } = failureOf(error)
  return status === 0 || (status !== undefined && (status >= 500 || busy.includes(status)))
}
