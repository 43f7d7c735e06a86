import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import { dataOf } from '../core/requests/answers'
import type { Answer } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'

/** Replaces a stored list by the user's, the newest first; a failure leaves the old one in use. */
export async function downloadOwnList<T>(
  fileName: string,
  uri: Parameters<typeof apiPath>[0],
  user: Record<string, unknown>,
  tag: string,
): Promise<T[]> {
  try {
    const answer = await ask<Answer<T[]>>(apiPath(uri), companyHeader(), { paginate: false, ...user })
    return await file_manager.writeJSONInFile(fileName, dataOf(answer), 'created_at')
  } catch (error) {
    logError(error, tag)
    throw error
  }
}

/** An unreadable list counts as empty. */
export async function readOwnList<T>(fileName: string, tag: string): Promise<T[]> {
  try {
    return await readList<T>(fileName)
  } catch (error) {
    logError(error, tag)
    return []
  }
}
