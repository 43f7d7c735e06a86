import { apiPath } from '../core/config/global'
import type { ReportType } from '../core/records/report_type'
import { type Answer, apiProvider, type Headers } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'
import { storedRecord } from '../core/stored_record'

const localStorageKey = 'reportTypes'

/** The kinds of reports that a company has defined, with the expenses that each of them takes. */
export const reportTypesRepository = {
  localStorageKey,

  getReportTypesFromApi: (headers?: Headers, params?: Record<string, unknown>): Promise<Answer<ReportType[]>> =>
    apiProvider.sendRequest('GET', withParams(apiPath('reportTypes'), params), headers),

  getLocalReportTypes: () => storedRecord<ReportType[]>(localStorageKey, []),

  findReportTypeById(id: unknown): ReportType | null {
    const wanted = Number.parseInt(String(id), 10)
    return reportTypesRepository.getLocalReportTypes().find((type) => type.id === wanted) ?? null
  },
}
