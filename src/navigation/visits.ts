import { isLoggedIn } from '../core/current_user'
import { sessionAtWork } from '../core/session_at_work'

let visits = 0
let turns = 0

/** Another screen comes, or the same one anew: nobody wants any more what was asked for on the one before. */
export function endVisit(): void {
  visits += 1
}

/** The user doesn't want to wait any longer. */
export function turnBack(): void {
  endVisit()
  turns += 1
}

/** Tells later whether the user still wants what they ask for now. */
export function watchVisit(): () => boolean {
  const visit = visits
  return () => visit === visits
}

/**
 * The same for a link or a message, which can have started the app: the screens that come by themselves meanwhile don't
 * count. Only who turns back no longer wants it.
 */
export function watchWait(): () => boolean {
  const turn = turns
  return () => turn === turns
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
