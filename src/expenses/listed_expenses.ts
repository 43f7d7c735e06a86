import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { Expense } from '../core/records/expense'
import type { ExpenseWithReport } from './with_report'

let last: { expenses: ExpenseWithReport[]; version: string } | undefined

/** What a list has read of the stored expenses, and which version of them that was. */
export function noteListed(expenses: ExpenseWithReport[], version: string): void {
  last = { expenses, version }
}

/** All stored expenses, to be looked at only: who asks next gets the same records. */
export async function listedExpenses(): Promise<ExpenseWithReport[]> {
  const version = file_manager.versionOf('tickets')
  if (last?.version !== version) noteListed(await readList<Expense>('tickets'), version)
  return last!.expenses
}

/**
 * Spares an old phone the reading of thousands when a few are looked at. Finds none once the stored list has changed.
 */
export function findListed(isWanted: (expense: Expense) => boolean): Expense[] {
  if (last?.version !== file_manager.versionOf('tickets')) return []
  return last.expenses.filter(isWanted).map(({ report: _, ...stored }) => stored)
}
