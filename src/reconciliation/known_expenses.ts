import { file_manager } from '../core/files/file_manager'
import { logError } from '../core/logging'
import type { Expense } from '../core/records/expense'

/**
 * The next synchronization tells the phone what has become of expenses. Until then they must neither be offered again
 * nor be missing.
 */
async function note(ids: string[], known: Partial<Expense>): Promise<void> {
  try {
    await file_manager.changeJSONInFile<Expense>('tickets', (expenses) =>
      expenses.map((expense) => (ids.includes(expense._id) ? { ...expense, ...known } : expense)),
    )
  } catch (error) {
    logError(error, 'RECONCILED_EXPENSES_ERROR')
  }
}

export const noteReconciled = (ids: string[]): Promise<void> => note(ids, { conciliation_status: 1 })
export const noteFreed = (ids: string[]): Promise<void> => note(ids, { conciliation_status: 0, movement_ids: [] })
