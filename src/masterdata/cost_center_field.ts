import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import type { CostCenter } from '../core/records/cost_center'
import { choose, openChoices } from '../navigation/choice_field'
import { adviseSynchronization } from '../navigation/feedback'
import type { Tap } from '../navigation/routes'
import { getLocalizedString } from '../ui/localization'
import { overrideExpenseCostCenterWithTheReportOne } from './cost_centers'

export const getCostCenterName = ({ code, name }: Partial<CostCenter> = {}): string =>
  [code, name].filter(Boolean).join(' - ')

/** Offers the cost centers in use for the field that was tapped. */
export async function selectCostCenter({ element }: Tap): Promise<void> {
  try {
    const active = (await readList<CostCenter>('cost-centers')).filter((costCenter) => costCenter.active === true)
    const choices = active.map((costCenter) => ({ id: costCenter.id, name: getCostCenterName(costCenter) }))
    await openChoices(element, choices, getLocalizedString('lang-no-cost-centers'))
  } catch (error) {
    logError(error, 'SELECT_COST_CENTER_ERROR')
    adviseSynchronization()
  }
}

/** An expense that is put on a report goes to the report's cost center, as far as the company wants that. A locked one stays. */
export function takeOverReportCostCenter(form: HTMLElement, costCenter?: CostCenter): void {
  const input = form.querySelector<HTMLInputElement>('input[name="cost_center_id"]')
  if (!input || !costCenter || form.querySelector('.locked-expense')) return
  if (!input.value || overrideExpenseCostCenterWithTheReportOne())
    choose(input, { id: costCenter.id, name: getCostCenterName(costCenter) })
}
