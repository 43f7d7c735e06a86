import { apiPath } from '../core/config/global'
import type { ReportType } from '../core/records/report_type'
import type { Answer, Headers } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { storedRecord } from '../core/stored_record'

export const localStorageKey = 'reportTypes'

export const getReportTypesFromApi = (
  headers?: Headers,
  params?: Record<string, unknown>,
): Promise<Answer<ReportType[]>> => ask(apiPath('reportTypes'), headers, params)

export const getLocalReportTypes = () => storedRecord<ReportType[]>(localStorageKey, [])

export function findReportTypeById(id: unknown): ReportType | null {
  const wanted = Number.parseInt(String(id), 10)
  return getLocalReportTypes().find((type) => type.id === wanted) ?? null
}
