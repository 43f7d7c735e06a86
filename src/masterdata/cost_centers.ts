import { apiPath } from '../core/config/global'
import { companyHeader, getActiveCompanyId } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import type { CostCenter } from '../core/records/cost_center'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import type { Answer } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { settingsRepository } from '../core/settings'

const fileName = 'cost-centers'

/** Replaces the stored cost centers by those that the user may charge; a failure leaves the old ones in use. */
export async function getCostCenters(): Promise<CostCenter[]> {
  const answer = await ask<Answer<CostCenter[]>>(apiPath('cost_center'), companyHeader(), {
    sort: 'name',
    order: 'ASC',
    paginate: false,
    company: getActiveCompanyId(),
    userOrGlobal: modules.userController.getCurrentUserId(),
  })
  return file_manager.writeJSONInFile(fileName, dataOf(answer), null)
}

/** An unreadable list counts as empty: forms show no cost center then. */
export async function getCostCentersFromFile(): Promise<CostCenter[]> {
  try {
    return await readList(fileName)
  } catch (error) {
    logError(error, 'GETTING_COST_CENTER_FROM_FILE_ERROR')
    return []
  }
}

/** The cost center of a stored record. One that its user may not charge isn't on the phone: it stays, without a name. */
export function costCenterOf(costCenters: CostCenter[], wanted: unknown): Partial<CostCenter> | undefined {
  const id = Number.parseInt(String(wanted), 10)
  return costCenters.find((one) => one.id === id) ?? (id ? { id } : undefined)
}

/** Whether an expense takes over its report's cost center in place of its own; if not, only one without takes it. */
export const overrideExpenseCostCenterWithTheReportOne = (): boolean =>
  settingsRepository.getSettings('use_report_ceco') !== false
