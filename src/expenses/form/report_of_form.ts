import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'
import { OPEN, REJECTED } from '../../core/records/report_status'
import { expenseModel } from '../../core/state_models'
import { reportStatus } from '../rights'

/** New expenses only go into reports that can still change. */
function takesExpenses({ status_id }: Report): boolean {
  const type = reportStatus(status_id)?.type_id
  return type === OPEN || type === REJECTED
}

/**
 * The report that a form shows: the one that the user has chosen there, else that of the expense. The form's state then
 * holds it. A stored expense stays in a report that the form can't show.
 */
export function chooseReport(
  { report_id }: Partial<Expense>,
  storedId: Expense['report_id'],
  reports: Report[],
  isNew: boolean,
): { report_id: string | null; selected_report?: Report } {
  const chosen = expenseModel.getData('selected_report')
  if (chosen !== undefined) return { report_id: chosen?._id ?? null, selected_report: chosen ?? undefined }
  const selected_report = reports.find((report) => report._id === report_id && (!isNew || takesExpenses(report)))
  if (selected_report) expenseModel.setData(selected_report, 'selected_report')
  return { report_id: selected_report?._id ?? storedId ?? null, selected_report }
}
