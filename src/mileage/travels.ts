/*
 * Downloads and reads the travels of the current user; both functions must give the same file name
 * to mean the same list.
 */
import type { Travel } from '../core/records/travel'
import { modules } from '../core/registry'
import { downloadOwnList, readOwnList } from './own_list'

const fileName = 'travels'

export function downloadTravels(): Promise<Travel[]> {
  const user = modules.userController.getCurrentUserId()
  return downloadOwnList(fileName, 'travels', { user }, 'DOWNLOADING_TRAVELS_ERROR')
}

export const getTravelsFromFile = (): Promise<Travel[]> => readOwnList(fileName, 'READING TRAVELS')
