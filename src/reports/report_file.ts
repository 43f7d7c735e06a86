import { apiPath } from '../core/config/global'
import { features } from '../core/features'
import { file_manager } from '../core/files/file_manager'
import { downloadOwnRecords, putOwnRecord, removeOwnRecord } from '../core/own_records'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import { modules } from '../core/registry'

const file = 'reports'

/** What comes with each report, as far as the company's plan has it. */
export const relations = (): string =>
  [
    ...(features.hasFeature(features.TRAVEL_FEATURE) ? ['travel', 'travel.lines'] : []),
    ...(features.hasFeature(features.FEATURE_APP_ALERTS) ? ['alerts'] : []),
    'history.delegatee',
    'history.transition',
    'history.user',
    'history.role',
    'history.transition.status',
  ].join()

export const downloadReports = (): Promise<Report[]> =>
  downloadOwnRecords<Report>(file, apiPath('report'), { with: relations() })

/** An answer without the report's history or travel says nothing about them. */
export const saveReportInFile = (report: Report): Promise<Report[]> => putOwnRecord(file, report, ['history', 'travel'])

/** The expenses of a report that was deleted stay, free for another one. */
export async function forgetReport(id: string): Promise<void> {
  await Promise.all([
    removeOwnRecord(file, id),
    // The advance that it counted against can take another report.
    modules.advancePaymentsRepository.updateAdvancePaymentReportsInFile({ _id: id } as Report),
    file_manager.changeJSONInFile<Expense>('tickets', (expenses) =>
      expenses.map((expense) => (String(expense.report_id) === id ? { ...expense, report_id: null } : expense)),
    ),
  ])
}
