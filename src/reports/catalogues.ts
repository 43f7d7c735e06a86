import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import type { ReportStatus } from '../core/records/report_status'
import type { ReportType } from '../core/records/report_type'
import type { Workflow } from '../core/records/workflow'
import { dataOf } from '../core/requests/answers'
import type { Answer } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { saveJSONInLocalStorage } from '../core/storage'
import * as reportStatusRepository from './report_status_repository'
import * as reportTypesRepository from './report_types_repository'
import * as workflows from './workflows'

/** Each replaces what is stored; a failure leaves the old one in use. */
export async function getReportStatuses(): Promise<ReportStatus[]> {
  const answer = await reportStatusRepository.getReportStatusesFromApi(companyHeader(), { paginate: false })
  const statuses = dataOf(answer)
  workflows.storeReportStatuses(statuses)
  return file_manager.writeJSONInFile('report-statuses', statuses, null)
}

export async function getWorkflows(): Promise<Workflow[]> {
  const params = { with: 'phases.transitions.responsables', paginate: false, entity: 'Model' }
  const list = dataOf(await ask<Answer<Workflow[]>>(apiPath('workflow'), companyHeader(), params))
  workflows.storeWorkflows(list)
  return list
}

export async function getReportTypes(): Promise<ReportType[]> {
  const types = dataOf(await reportTypesRepository.getReportTypesFromApi(companyHeader(), { paginate: false }))
  saveJSONInLocalStorage(types, reportTypesRepository.localStorageKey)
  return types
}
