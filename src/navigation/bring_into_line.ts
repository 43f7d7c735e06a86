import { logError } from '../core/logging'
import { moveLastSyncDate } from '../core/requests/sync_date'
import { sessionAtWork } from '../core/session_at_work'
import { showOutOfDate } from './feedback'

/**
 * Has the phone's records follow what the server has just done. When they can't, the phone is not up to date: the next
 * synchronization has to bring them.
 */
export async function bringIntoLine(change: () => Promise<unknown>, errorTag: string): Promise<void> {
  const session = sessionAtWork()
  try {
    await change()
    moveLastSyncDate()
  } catch (error) {
    logError(error, errorTag)
    if (!session.aborted) showOutOfDate()
  }
}
