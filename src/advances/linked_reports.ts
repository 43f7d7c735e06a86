import { partition } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import { logError } from '../core/logging'
import type { AdvancePayment } from '../core/records/advance_payment'
import type { DefaultField } from '../core/records/field'
import type { Report } from '../core/records/report'
import { modules } from '../core/registry'
import { adviseSynchronization } from '../navigation/feedback'
import type { Tap } from '../navigation/routes'
import { getLocalizedString } from '../ui/localization'
import { getAdvancePaymentById } from './advance_repository'

/** The reports whose expenses count against an advance. */
export const linkedReports = async ({ id }: Partial<AdvancePayment>): Promise<Report[]> =>
  id === undefined
    ? []
    : modules.reportRepository.getReportsFromFile(({ advance_payment_id }) => advance_payment_id === id)

const itemOf = ({ id, name }: Report) => ({ id, label: name, value: id })

/** They are chosen like the items of a company's list. */
export const linkedReportsField = (field: DefaultField, reports: Report[]) => ({
  ...field,
  key: 'report_ids',
  label: field.label ?? { [globalConfig.languages.default]: getLocalizedString('lang-report') },
  search: true,
  isBuiltIn: true,
  stateful: false,
  data: { report_ids: reports.map(itemOf) },
})

/** Offers the user's reports that may still change and have no advance; first those that this one has or has had. */
export async function selectReports({ element }: Tap): Promise<void> {
  try {
    const advance = await getAdvancePaymentById(element.closest<HTMLElement>('[data-form]')?.dataset.id ?? '')
    const field = element.closest('.field')?.querySelector('input')
    const chosen: { id: string }[] = JSON.parse(field?.value || '[]')
    const known = new Set([...(await linkedReports(advance)), ...chosen].map(({ id }) => id))
    const [own, others] = partition(await modules.reportRepository.getReportsFromFile(), ({ id }) => known.has(id))
    const statuses = modules.reportStatusRepository.getPossibleReportStatuses()
    const free = others.filter((report) => report.advance_payment_id == null && statuses.includes(report.status_id))
    modules.dynamicFieldsController.offerItems(element, [...own, ...free].map(itemOf))
  } catch (error) {
    logError(error, 'SELECT_REPORTS_ERROR')
    adviseSynchronization()
  }
}
