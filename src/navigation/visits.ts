import { isLoggedIn } from '../core/current_user'
import { sessionAtWork } from '../core/session_at_work'

let visits = 0

/** The user has turned back, or goes to another screen: nobody wants any more what they asked for before. */
export function endVisit(): void {
  visits += 1
}

/** Tells later whether the user still wants what they ask for now. */
export function watchVisit(): () => boolean {
  const visit = visits
  return () => visit === visits
}

/**
 * Begins the way to a screen. The result tells whether the user still wants to get there: not when another screen was
 * asked for meanwhile, or the session has ended. Without a session nothing begins: the login screen is opening then.
 */
export function beginVisit(withoutSession = false): () => boolean {
  if (!isLoggedIn() && !withoutSession) return () => false
  endVisit()
  const [session, isWanted] = [sessionAtWork(), watchVisit()]
  return () => isWanted() && (withoutSession || !session.aborted)
}
