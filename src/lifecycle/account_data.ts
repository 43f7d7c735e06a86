import { file_manager } from '../core/files/file_manager'

/** Lies in the account's folder, beside its lists. */
const mark = 'downloaded'

/**
 * Whether all lists of the account in use have once come down to this phone. Only then does it know its user: their
 * waiting expenses can go up. After a login that broke off, everything has to come down first.
 */
export const isAccountOnPhone = async (): Promise<boolean> => Boolean(await file_manager.existsFile(`${mark}.json`))

export async function noteAccountOnPhone(): Promise<void> {
  if (!(await isAccountOnPhone()))
    await file_manager.writeJSONInFile(mark, { at: new Date().toISOString() }, null, true)
}
