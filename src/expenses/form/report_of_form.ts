import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'
import { expenseModel } from '../../core/state_models'
import { OPEN, REJECTED, reportStatus } from '../rights'

/** New expenses only go into reports that can still change. */
function takesExpenses({ status_id }: Report): boolean {
  const type = reportStatus(status_id)?.type_id
  return type === OPEN || type === REJECTED
}

/**
 * The report that a form shows: the one that the user has chosen there, else that of the expense. The form's state then
 * holds it, an empty record when the user has taken it away, and null when the form could not show it. An expense stays
 * in a report that is not on the phone.
 */
export function chooseReport(
  { report_id }: Partial<Expense>,
  reports: Report[],
  isNew: boolean,
): { report_id: string | null; selected_report?: Report | null } {
  const chosen: Partial<Report> | null | undefined = expenseModel.getData('selected_report')
  if (chosen) return { report_id: chosen._id ?? null, selected_report: chosen._id ? (chosen as Report) : null }
  if (report_id == null) return { report_id: null }
  const found = reports.find(({ _id }) => _id === report_id)
  const selected_report = found && (!isNew || takesExpenses(found)) ? found : null
  expenseModel.setData(selected_report, 'selected_report')
  return { report_id: isNew ? (selected_report?._id ?? null) : report_id, selected_report }
}
