import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'

/** As lists show it: with the report that it belongs to. */
export type ExpenseWithReport = Expense & { report?: Report }

export function getExpensesWithReport(expenses: Expense[], reports: Report[]): ExpenseWithReport[] {
  const byId = new Map<unknown, Report>(reports.map((report) => [report._id, report]))
  return expenses.map((expense) => ({ ...expense, report: byId.get(expense.report_id) }))
}
