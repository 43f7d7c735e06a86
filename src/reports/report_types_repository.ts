import { apiPath } from '../core/config/global'
import type { ReportType } from '../core/records/report_type'
import { type Answer, apiProvider, type Headers } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'
import { storedRecord } from '../core/stored_record'

export const localStorageKey = 'reportTypes'

export const getReportTypesFromApi = (
  headers?: Headers,
  params?: Record<string, unknown>,
): Promise<Answer<ReportType[]>> => apiProvider.sendRequest('GET', withParams(apiPath('reportTypes'), params), headers)

export const getLocalReportTypes = () => storedRecord<ReportType[]>(localStorageKey, [])

export function findReportTypeById(id: unknown): ReportType | null {
  const wanted = Number.parseInt(String(id), 10)
  return getLocalReportTypes().find((type) => type.id === wanted) ?? null
}
