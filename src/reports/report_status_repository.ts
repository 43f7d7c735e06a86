import { apiPath } from '../core/config/global'
import { getActiveCompanyId } from '../core/current_user'
import { features } from '../core/features'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import { OPEN, type ReportStatus } from '../core/records/report_status'
import type { ReportStatusPermission } from '../core/records/role'
import { modules } from '../core/registry'
import type { Answer, Headers } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { settingsRepository } from '../core/settings'
import * as workflows from './workflows'

const USER = 'App\\Model\\User'
const ROLE = 'App\\Model\\Role'

/** Statuses beside the open ones in which this company lets reports be changed. */
const alsoEditable = (): number[] =>
  settingsRepository.getSettings<number[] | null>('user_can_edit_element_in_status_by_setting', null) ?? []

/** What the user may do with own reports; the server also sends what holds for those of others. */
const ownPermissions = (): ReportStatusPermission[] =>
  (modules.userController.getCurrentUserData().report_statuses_permissions ?? []).filter(
    ({ not_mine }) => Number(not_mine) === 0,
  )

const editable = () => ownPermissions().filter(({ update }) => Number(update) === 1)

const byType = (type: string, permissions: ReportStatusPermission[]) =>
  permissions.filter(({ responsable_type }) => responsable_type === type)

export const getReportStatusesFromApi = (
  headers?: Headers,
  params?: Record<string, unknown>,
): Promise<Answer<ReportStatus[]>> => ask(apiPath('report_status'), headers, params)

/** An unreadable list counts as empty. */
export async function getReportStatusesFromFile(): Promise<ReportStatus[]> {
  try {
    return await readList('report-statuses')
  } catch (error) {
    logError(error, 'GETTING_REPORTS_FROM_FILE_ERROR')
    return []
  }
}

export const filterStatusesByType = (typeIds: number[]): ReportStatus[] =>
  workflows.getReportStatuses().filter(({ type_id }) => typeIds.includes(type_id))

export const isStatusOfTypes = (typeIds: number[], statusId: unknown): boolean =>
  filterStatusesByType(typeIds).some(({ id }) => id === statusId)

export const isStatusOfType = (typeId: number, statusId: unknown): boolean => isStatusOfTypes([typeId], statusId)

/** May the user change a report in that status? A permission of their own goes before that of their role. */
export function hasUserReportStatusPermission(reportStatusId: number, departmentId?: number | string | null): boolean {
  if (!features.newPermissionsChecks()) return alsoEditable().includes(Number(reportStatusId))
  const company = getActiveCompanyId()
  const department = Number.parseInt(String(departmentId), 10) || null
  const role = modules.userController.getCurrentUserRoleId(company, department)
  const ofStatus = ownPermissions().filter(({ status_id }) => status_id === Number(reportStatusId))
  const ofRole = byType(ROLE, ofStatus).filter(({ responsable_id }) => responsable_id === role)
  const inForce =
    byType(USER, ofStatus).find(
      ({ responsable_id, company_id }) =>
        responsable_id === modules.userController.getCurrentUserId() && company_id === company,
    ) ??
    ofRole.find(({ company_id }) => company_id === company) ??
    ofRole[0]
  return Number(inForce?.update) === 1
}

/** The statuses of reports that the user may put expenses into. */
export function getPossibleReportStatuses(): number[] {
  if (features.newPermissionsChecks()) return editable().map(({ status_id }) => status_id)
  const open = filterStatusesByType([OPEN]).map(({ id }) => id)
  return [...new Set([...open, ...alsoEditable(), 0])]
}

export const getSpecificUserPossibleReportStatuses = (): number[] =>
  byType(USER, editable())
    .filter(({ responsable_id }) => responsable_id === modules.userController.getCurrentUserId())
    .map(({ status_id }) => status_id)

export function getPossibleReportStatusesByRole(): Record<number, number[]> {
  const statuses: Record<number, number[]> = {}
  for (const { responsable_id, status_id } of byType(ROLE, editable()))
    statuses[responsable_id] = [...(statuses[responsable_id] ?? []), status_id]
  return statuses
}
