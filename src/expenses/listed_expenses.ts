import { cloneDeep, omit } from 'lodash-es'
import { file_manager } from '../core/files/file_manager'
import type { Expense } from '../core/records/expense'
import type { ExpenseWithReport } from './with_report'

let listed: { expenses: ExpenseWithReport[]; version: string } | undefined

/** What the home screen has read of the stored expenses, and which version of them that was. */
export function noteListed(expenses: ExpenseWithReport[], version: string): void {
  listed = { expenses, version }
}

/** Spares an old phone the reading of thousands when one is opened. Nothing once the stored list has changed. */
export function findListed(id: string): Expense | undefined {
  if (listed?.version !== file_manager.versionOf('tickets')) return undefined
  const found = listed.expenses.find(({ _id }) => _id === id)
  return found && cloneDeep(omit(found, 'report'))
}
