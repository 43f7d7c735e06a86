import { logError } from '../../core/logging'
import { isRefusal } from '../../core/requests/answers'
import { sessionAtWork } from '../../core/session_at_work'
import { deleteOnServer } from './delete_on_server'
import { downloadExpenses } from './download_expenses'
import { tellOfReturn } from './refused_expenses'
import { arrivalOfSent, forgetSent, readSent } from './sent_expenses'

/**
 * Finds out what became of new expenses whose answers are missing, before any of them is sent again. Those that the
 * user has deleted since are deleted on the server too.
 */
export async function settleSent(): Promise<void> {
  const session = sessionAtWork()
  if ((await readSent()).length === 0) return
  await arrivalOfSent()
  // Somebody else may have logged in meanwhile: whoever called this would go on with what isn't theirs.
  session.throwIfAborted()
  await downloadExpenses()
  session.throwIfAborted()
  for (const { _id, expense, stored, deleted } of await readSent()) {
    if (!stored || !deleted) continue
    try {
      await deleteOnServer({ ...expense, ...stored })
      await forgetSent([_id])
    } catch (error) {
      logError(error, 'DELETING_TICKET_ERROR')
      if (!isRefusal(error)) continue
      // For good: it comes back with the next download.
      await forgetSent([_id])
      void tellOfReturn(expense, error)
    }
  }
}
