import { sessionFolder } from '../core/files/account'
import { getStringFromLocalstorage } from '../core/storage'

/** Whose session runs; undefined after a logout. Nothing begun in the name of one person goes on in that of the next. */
export const sessionAtWork = (): string | undefined =>
  getStringFromLocalstorage('token') === null ? undefined : sessionFolder()
