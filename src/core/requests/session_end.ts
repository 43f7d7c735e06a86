import { isDelegatedSession } from '../current_user'
import { logError } from '../logging'
import { keyValues } from '../storage'
import { sessionSockets } from './session_sockets'

export const showSessionExpired = () => sessionSockets.showRequestError('lang-error', 'lang-error-session-expired')

/** The way to the login screen, until it shows. */
let leaving: Promise<unknown> | undefined

/** Resolves once the login screen shows after the end of a session; at once when none is ending. */
export const sessionLeft = async (): Promise<unknown> => leaving?.catch(() => undefined)

/** Ends a session that the server no longer accepts. Without its tokens, requests refused later end nothing more. */
export function endSession(...how: Parameters<typeof sessionSockets.logout>): void {
  // What is refused without one, during a login or because a session has just ended, leaves everybody where they are.
  const isOpen = keyValues.getItem('token') !== null
  keyValues.removeItem('token')
  keyValues.removeItem('refresh_token')
  if (isOpen || (!leaving && !sessionSockets.isOutside())) {
    leaving = Promise.resolve(sessionSockets.logout(...how)).finally(() => {
      leaving = undefined
      sessionSockets.hideLoader()
    })
  } else if (!leaving) sessionSockets.hideLoader()
}

let ending: Promise<void> | undefined

/**
 * Brings the user's own session back. A screen sends many requests at once: the first one refused starts it, the
 * others share its outcome, and those that come in when it is over find nothing left to end.
 */
export async function endDelegatedSession(tag: string): Promise<void> {
  if (!ending && !isDelegatedSession()) return
  ending ??= logOutDelegatee(tag).finally(() => {
    ending = undefined
  })
  await ending
}

async function logOutDelegatee(tag: string): Promise<void> {
  showSessionExpired()
  try {
    await sessionSockets.delegatedLogout()
  } catch (failure) {
    logError(failure, tag)
    throw failure
  }
}
