import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'

/** As lists show it: with the report that it belongs to. */
export type ExpenseWithReport = Expense & { report?: Report }

/** Writes into the given records. */
export function getExpensesWithReport(expenses: ExpenseWithReport[], reports: Report[]): ExpenseWithReport[] {
  const byId = new Map(reports.map((report) => [report._id, report]))
  for (const expense of expenses) {
    const report = byId.get(expense.report_id as string)
    // Most are in none, and a new field in thousands of records takes an old phone long.
    if (expense.report !== report) expense.report = report
  }
  return expenses
}
