import { sessionFolder } from '../core/files/account'
import { getStringFromLocalstorage } from '../core/storage'

let logins = 0

/** Also when the same person comes back: what their session before has left running is not part of the new one. */
export function noteLogin(): void {
  logins += 1
}

/**
 * Whose session runs; undefined after a logout. Work of several steps compares it before each, so that nothing begun in
 * one session goes on in the next; a single request watches by itself (`watchSession`).
 */
export const sessionAtWork = (): string | undefined =>
  getStringFromLocalstorage('token') === null ? undefined : `${logins} ${sessionFolder()}`
