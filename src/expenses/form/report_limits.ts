import { defaults } from 'lodash-es'
import { globalConfig } from '../../core/config/global'
import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'
import type { ReportLimits } from '../../core/records/report_type'
import { modules } from '../../core/registry'
import { getLocalizedString } from '../../ui/localization'
import { currentPage } from '../../ui/page'

type Limited = Partial<Pick<Expense, 'category_id' | 'type_id' | 'payment_method' | 'payment_method_id'>>

/** What the open form says of the expense. */
function expenseOnForm(): Record<keyof Limited, string | undefined> {
  const form = currentPage()
  const fieldOf = (name: string) => form.querySelector<HTMLInputElement>(`input[name="${name}"]`)?.value
  return {
    category_id: form.querySelector<HTMLElement>('.js-expense-data-container')?.dataset.category,
    type_id: fieldOf('type_id'),
    payment_method: fieldOf('payment_method'),
    payment_method_id: fieldOf('payment_method_id'),
  }
}

/** The configuration and the form write some ids as texts. A rule that is no list lets nothing through. */
const allows = (rule: unknown, ...values: unknown[]): boolean =>
  Array.isArray(rule) && values.some((value) => rule.some((one) => String(one) === String(value)))

/** Whether a report with such limits takes an expense: the given one, else the one on the open form. */
export function isValidExpenseByReportLimits(limits: ReportLimits | null | undefined, expense: Limited = {}): boolean {
  const { category_id, type_id, payment_method, payment_method_id } = defaults({}, expense, expenseOnForm())
  const known = [category_id, type_id, payment_method, payment_method_id].some((value) => value != null)
  const { categories, entities, paymentMethods } = limits?.rules ?? {}
  if (!known) return true
  const isMileage = Number(type_id) === globalConfig.tickets.types.km
  if (categories != null && !isMileage && !allows(categories, category_id ?? -1)) return false
  if (entities != null && type_id != null && !allows(entities, type_id)) return false
  return paymentMethods == null || !payment_method || allows(paymentMethods, payment_method, payment_method_id)
}

/** Whether the expense on the form may go into the report; tells the user when not. */
export async function evaluateReportTypeWarning(report?: Partial<Report>): Promise<boolean> {
  if (!report?.limits || isValidExpenseByReportLimits(report.limits)) return true
  const text = getLocalizedString('lang-report-type-expense-incompatible')
  await modules.warningsController.showBlockingWarning([{ blocking: true, text }])
  return false
}
