import { readList } from '../../core/files/read_list'
import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'
import { OPEN, type ReportStatus } from '../../core/records/report_status'
import { modules } from '../../core/registry'
import { settingsRepository } from '../../core/settings'
import { getJSONFromLocalStorage } from '../../core/storage'

/**
 * Tells whether the report of an expense takes no changes any more, or has a status that nobody knows. Some companies let
 * their people mend what was refused, and what the form has saved there must not be lost.
 */
export async function closedReportTest(): Promise<(expense: Expense) => boolean> {
  if (settingsRepository.getSettings('skip_filter_unsync_expenses_if_report_is_not_open')) return () => false
  const statuses = getJSONFromLocalStorage<ReportStatus[]>('report-statuses', [])
  const isOpen = ({ status_id }: Report) =>
    !status_id || Number(statuses.find(({ id }) => id === Number(status_id))?.type_id) === OPEN
  const reports = await readList<Report>('reports')
  const closed = new Map<unknown, number>(
    reports.filter((report) => !isOpen(report)).map(({ id, status_id }) => [id, status_id]),
  )
  return ({ report_id, department_id }) => {
    const status = closed.get(report_id)
    return status !== undefined && !modules.reportStatusRepository.hasUserReportStatusPermission(status, department_id)
  }
}
