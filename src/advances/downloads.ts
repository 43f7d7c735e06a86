import { apiPath } from '../core/config/global'
import { companyHeader, getCurrentUser } from '../core/current_user'
import { features } from '../core/features'
import { logError } from '../core/logging'
import { downloadOwnRecords } from '../core/own_records'
import type { AdvancePayment, AdvancePaymentLine } from '../core/records/advance_payment'
import type { Company } from '../core/records/company'
import type { Department } from '../core/records/department'
import type { ReportStatus } from '../core/records/report_status'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import type { Answer } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'
import {
  advancesFile,
  balanceLocalStorageKey,
  historyRelations,
  linesFile,
  type UserBalance,
} from './advance_repository'
import { getAdvancePaymentStatusesFromApi } from './advance_status_repository'

/** Says where it happened, and leaves the failure to whoever waits. */
const noted = (errorTag: string) => (error: unknown) => {
  logError(error, errorTag)
  throw error
}

export function downloadAdvancePayments(): Promise<AdvancePayment[]> {
  const withReports = features.hasFeature(features.ADVANCE_PAYMENT_REPORT_ATTACH_FEATURE)
  const relations = withReports ? `${historyRelations},reports` : historyRelations
  return downloadOwnRecords<AdvancePayment>(advancesFile, apiPath('advance_payments'), { with: relations }).catch(
    noted('AdvancePaymentsController.downloadAdvancePayments'),
  )
}

export const downloadAdvancePaymentLines = (): Promise<AdvancePaymentLine[]> =>
  downloadOwnRecords<AdvancePaymentLine>(linesFile, apiPath('advance_payment_lines')).catch(
    noted('AdvancePaymentsController.downloadAdvancePaymentsLines'),
  )

export async function getAvancePaymentStatuses(): Promise<ReportStatus[]> {
  const statuses = dataOf(await getAdvancePaymentStatusesFromApi(companyHeader(), { paginate: false }))
  modules.workflows.storeAdvancePaymentStatuses(statuses)
  return statuses
}

/** Asks for the user's balance; without an answer the last one stays. */
export async function getUserBalance(): Promise<void> {
  try {
    const user = getCurrentUser()?.id
    const balances = dataOf(await ask<Answer<UserBalance[]>>(apiPath('balances'), companyHeader(), { user }))
    saveJSONInLocalStorage(balances?.[0] ?? null, balanceLocalStorageKey)
  } catch (error) {
    logError(error, 'AdvancePaymentsController.getUserBalance')
  }
}

const permission = 'show_advance_payments'

/** The companies in which the user approves, and which have advances. */
function companiesToReview(): Company[] {
  const isApprover = ({ pivot }: Company | Department) =>
    Boolean(pivot?.id_role) && modules.roleRepository.isValidator(pivot?.id_role)
  const departments = getJSONFromLocalStorage<Department[]>('allDepartments', []).filter(isApprover)
  return getJSONFromLocalStorage<Company[]>('allCompanies', []).filter(
    (company) =>
      (isApprover(company) || departments.some(({ company_id }) => company_id === company.id)) &&
      features.companyHasFeature(features.FEATURE_ADVANCE_PAYMENTS, company),
  )
}

/** Notes with each company whether the user may see its employees' advances: for all of them, or for none. */
export async function getActionPermissionsToShowAdvancePaymentsByCompanies(): Promise<void> {
  try {
    const companies = companiesToReview()
    const answers = await Promise.all(
      companies.map(async ({ id }) => {
        const headers = { company: id, AppVersion: false } as const
        return dataOf(await modules.userRepository.getUserHasActionPermissionOnCompanyFromApi(permission, headers))
      }),
    )
    const granted = new Map(companies.map(({ id }, index) => [id, { [permission]: answers[index] }]))
    const all = getJSONFromLocalStorage<Company[]>('allCompanies', []).map((company) => ({
      ...company,
      action_permissions: granted.get(company.id),
    }))
    saveJSONInLocalStorage(all, 'allCompanies')
  } catch (error) {
    logError(error, 'controller.AdvancePaymentsController')
  }
}
