import { apiPath } from '../core/config/global'
import { features } from '../core/features'
import { downloadOwnRecords, putOwnRecord } from '../core/own_records'
import type { Report } from '../core/records/report'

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
