import { isDelegatedSession } from '../current_user'
import { sessionAtWork } from '../session_at_work'
import type { TextKey } from '../text_keys'
import { RequestFailure } from './http'
import { endSession, showSessionExpired } from './session_end'
import { sessionSockets } from './session_sockets'

/** Tells the user why the server refuses a request with a 403. Without a reason that ends the session. */
export async function tellForbidden<T>(answer: Promise<T>): Promise<T> {
  const session = sessionAtWork()
  try {
    return await answer
  } catch (failure) {
    if (failure instanceof RequestFailure && failure.status === 403) {
      failure.isTold = true
      // Whoever is at work by then has not asked for it.
      if (!session.aborted) tell(failure)
    }
    throw failure
  }
}

function tell({ data }: RequestFailure): void {
  sessionSockets.hideFeedback()
  // That a colleague's session has ended is found out before.
  const reason = reasonOf(data) ?? (isDelegatedSession() ? (['lang-error', 'lang-unauthorized'] as const) : undefined)
  if (reason) {
    sessionSockets.showRequestError(...reason)
    sessionSockets.hideLoader()
  } else endSession(undefined, showSessionExpired)
}

/** The refusals that keep the user logged in: title and body of their message. */
// biome-ignore lint/suspicious/noExplicitAny: whatever the server answered
export function reasonOf(answer: any): [title: TextKey, body: TextKey] | undefined {
  if (answer?.errors?.code === 'VALIDATION_ERROR') return ['lang-error', 'lang-non-validated-user']
  if (answer?.errors?.error === 'INACTIVE_USER_LOGIN') return ['lang-inactive-user-error', 'lang-inactive-user']
  if (answer?.message === 'This action is unauthorized.') return ['lang-error', 'lang-unauthorized']
  return undefined
}
