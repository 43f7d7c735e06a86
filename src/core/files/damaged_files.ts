import { isUnreadable } from '../../platform/sealed'
import { socket } from '../socket'

export const fileSockets = {
  /** The user needs the server's list in place of a damaged one, and wants to know. */
  replaceDamagedFile: socket<() => unknown>(() => undefined),
}

/** Trying again doesn't help: the content is no JSON, or the bytes are lost. */
export const isDamage = (error: unknown): boolean => error instanceof SyntaxError || isUnreadable(error)
