import { failureOf } from '../core/requests/answers'
import { RequestFailure } from '../core/requests/http'
import { app_history } from './history'

/** After these refusals the older request layer runs what is parked again with a new token, or has told the user. */
export function isLeftToRequests(failure: unknown): boolean {
  const { status } = failureOf(failure)
  return (status === 401 || status === 403) && !(failure instanceof RequestFailure)
}

/** Sends through the older request layer, with the action parked for as long as it may have to run again. */
export async function whileParked<T>(name: string, params: unknown[], request: () => Promise<T>): Promise<T> {
  app_history.savePendingMethod(name, params)
  try {
    const answer = await request()
    app_history.emptyPendingMethod()
    return answer
  } catch (failure) {
    if (!isLeftToRequests(failure)) app_history.emptyPendingMethod()
    throw failure
  }
}
