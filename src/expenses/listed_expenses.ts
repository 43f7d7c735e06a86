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

/** Spares an old phone the reading of thousands when one is opened. Nothing once the stored list has changed. */
export function findListed(id: string): Expense | undefined {
  if (last?.version !== file_manager.versionOf('tickets')) return undefined
  const found = last.expenses.find(({ _id }) => _id === id)
  if (!found) return undefined
  const copy = structuredClone(found)
  delete copy.report
  return copy
}
