import { uniq } from 'lodash-es'
import { getActiveCompanyId } from '../../core/current_user'
import { file_manager } from '../../core/files/file_manager'
import { logError } from '../../core/logging'
import type { Expense } from '../../core/records/expense'
import { isRefusal } from '../../core/requests/answers'
import { moveLastSyncDate } from '../../core/requests/sync_date'
import { sessionAtWork } from '../../core/session_at_work'
import { deleteOnServer } from './delete_on_server'
import { downloadExpenses, expensesOnServer } from './download_expenses'
import { companyOf } from './expense_ids'
import { likenessOf } from './recognition'
import { tellOfReturn } from './refused_expenses'
import {
  arrivalOfSent,
  findAnswers,
  forgetSent,
  forgetSettled,
  readSent,
  readSentTo,
  type Sent,
  withAnswers,
} from './sent_expenses'

/** Of another company than the one at work, the phone has only what is on its way there. */
async function settleElsewhere(company: number, session: AbortSignal): Promise<void> {
  const [unanswered, onServer] = await Promise.all([readSentTo(company), expensesOnServer(company)])
  session.throwIfAborted()
  if (!onServer) return
  // It doesn't know the others there either: one that is only alike may be older.
  const isAsSent = (record: Expense) => unanswered.some(({ expense }) => likenessOf(record, expense)?.apart === 0)
  let sent: Sent[] = []
  await file_manager.changeJSONInFile<Expense>('tickets', (list) => {
    sent = findAnswers(unanswered, list, onServer.filter(isAsSent))
    return withAnswers(list, sent)
  })
  await forgetSettled(sent)
}

/**
 * Finds out what became of new expenses whose answers are missing, before any of them is sent again. Those that the
 * user has deleted since are deleted on the server too.
 */
export async function settleSent(): Promise<void> {
  const session = sessionAtWork()
  const companies = uniq((await readSent()).map(({ expense }) => companyOf(expense)))
  if (companies.length === 0) return
  await arrivalOfSent()
  // Somebody else may have logged in meanwhile: whoever called this would go on with what isn't theirs.
  session.throwIfAborted()
  for (const company of companies) {
    if (company === getActiveCompanyId()) await downloadExpenses()
    // What goes wrong there holds up nothing here.
    else await settleElsewhere(company, session).catch((error) => logError(error, 'GETTING_EXPENSES_FROM_API_ERROR'))
    session.throwIfAborted()
  }
  for (const { _id, expense, stored, deleted } of await readSent()) {
    if (!stored || !deleted) continue
    try {
      await deleteOnServer({ ...expense, ...stored })
      await forgetSent([_id])
      moveLastSyncDate()
    } catch (error) {
      logError(error, 'DELETING_TICKET_ERROR')
      session.throwIfAborted()
      if (!isRefusal(error)) continue
      // For good: it comes back with the next download.
      await forgetSent([_id])
      void tellOfReturn(session, expense, error)
    }
  }
}
