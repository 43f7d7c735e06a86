import { sessionFolder } from './files/account'
import { keyValues } from './storage'

let logins = 0

/** Begins another session, also for the same person: what the one before has left running is not part of it. */
export function noteLogin(): void {
  logins += 1
}

/**
 * Whose session runs; undefined after a logout. Work of several steps compares it before each, so that nothing begun in
 * one session goes on in the next.
 */
export const sessionAtWork = (): string | undefined =>
  keyValues.getItem('token') === null ? undefined : `${logins} ${sessionFolder()}`

/**
 * For the time that a single step takes: the call that it returns throws when another session is at work by then. What
 * was asked in the name of one person must not end up in the lists of another.
 */
export function watchSession(): () => void {
  const before = sessionAtWork()
  return () => {
    if (sessionAtWork() !== before) throw new Error('The session has ended')
  }
}
