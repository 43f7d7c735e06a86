import { matches, pick } from 'lodash-es'
import { companyHeader, getCurrentUser } from './current_user'
import { file_manager } from './files/file_manager'
import { readList } from './files/read_list'
import { logError } from './logging'
import { dataOf } from './requests/answers'
import type { Answer } from './requests/api_provider'
import { ask } from './requests/ask'

/** Reports, advances and their lines: a file holds the user's own as the server sent them last, newest first. */
interface OwnRecord {
  _id: string
}

const order = 'created_at'

export type RecordFilter<T> = ((record: T) => boolean) | Partial<T>

/** Without a list, or with one that can't be read, there are none. */
export async function readOwnRecords<T extends OwnRecord>(
  file: string,
  errorTag: string,
  filter?: RecordFilter<T>,
  limit?: number,
): Promise<T[]> {
  try {
    const records = await readList<T>(file)
    const kept = filter ? records.filter(typeof filter === 'function' ? filter : matches(filter)) : records
    return limit ? kept.slice(0, limit) : kept
  } catch (error) {
    logError(error, errorTag)
    return []
  }
}

export const changeOwnRecords = <T extends OwnRecord>(file: string, change: (records: T[]) => T[]): Promise<T[]> =>
  file_manager.changeJSONInFile<T>(file, change, order)

/**
 * Puts what the server has answered in the place of the phone's record, or adds it. `lasting`: fields that stay when the
 * answer leaves them out.
 */
export const putOwnRecord = <T extends OwnRecord>(file: string, record: T, lasting: (keyof T)[] = []): Promise<T[]> =>
  changeOwnRecords<T>(file, (records) => {
    const isKnown = records.some(({ _id }) => _id === record._id)
    return isKnown
      ? records.map((one) => (one._id === record._id ? { ...pick(one, lasting), ...record } : one))
      : [...records, record]
  })

export const removeOwnRecord = (file: string, id: string): Promise<OwnRecord[]> =>
  changeOwnRecords(file, (records) => records.filter(({ _id }) => _id !== id))

/** Replaces the stored records by the server's; a failure leaves the old ones in use. */
export async function downloadOwnRecords<T extends OwnRecord>(
  file: string,
  path: string,
  params: Record<string, unknown> = {},
): Promise<T[]> {
  const version = file_manager.versionOf(file)
  const question = { paginate: false, user: getCurrentUser()?.id, ...params }
  const records = dataOf(await ask<Answer<T[]>>(path, companyHeader(), question))
  // What was saved or deleted meanwhile may not be in the answer yet.
  return file_manager.versionOf(file) === version
    ? file_manager.writeJSONInFile(file, records, order)
    : downloadOwnRecords(file, path, params)
}
