import { RequestFailure } from '../src/core/requests/http'

/** What a request rejects with; 0: no answer came. */
export function failed(status: number, data?: unknown): RequestFailure {
  const answer = { status, statusText: '', headers: {}, url: '', data }
  return new RequestFailure({ method: 'GET', url: '' }, status ? answer : undefined)
}
