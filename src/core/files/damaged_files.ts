import { setAside } from '../../platform/database'
import { logError } from '../logging'
import { socket } from '../socket'

export const fileSockets = {
  /** The user needs the server's list in place of a damaged one, and wants to know. */
  replaceDamagedFile: socket<() => unknown>(() => undefined),
}

/** Trying again doesn't help: the content is no JSON, the key doesn't fit, or the browser has lost the bytes. */
export const isDamage = (error: unknown): boolean =>
  error instanceof SyntaxError ||
  (error instanceof DOMException && ['OperationError', 'NotReadableError'].includes(error.name))

/** What is left stays under another name: one damaged file must not shut its owner out. */
export async function setDamagedAside(file: string): Promise<void> {
  logError(new Error('A file can no longer be read'), 'DAMAGED_FILE_ERROR')
  await setAside('files', file, `${file}.damaged.${Date.now()}`)
  fileSockets.replaceDamagedFile()
}
