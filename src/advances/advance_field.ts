import { sortBy } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import { logError } from '../core/logging'
import type { AdvancePayment } from '../core/records/advance_payment'
import type { Report } from '../core/records/report'
import { modules } from '../core/registry'
import { choose } from '../navigation/choice_field'
import { adviseSynchronization } from '../navigation/feedback'
import { openList } from '../navigation/list_selector'
import type { Tap } from '../navigation/routes'
import { getLocalizedString } from '../ui/localization'
import * as advancePaymentsRepository from './advance_repository'

interface ReportForm {
  report: Partial<Report>
  selected_advance_payment?: AdvancePayment
}

/** The advance of a report as a field of its form. One that is not on the phone isn't lost. */
export const advanceField = ({ report, selected_advance_payment }: ReportForm) => ({
  id: report.advance_payment_id,
  text: selected_advance_payment?.name,
  attributes: { value: report.advance_payment_id ?? '' },
})

/** Offers the user's advances. Where each has one report only, those of other reports are left out. */
export async function selectAdvancePayment({ element }: Tap): Promise<void> {
  try {
    const advances = await advancePaymentsRepository.getAdvancePaymentsFromFile()
    // The user may have left the form meanwhile.
    if (!element.isConnected) return
    const input = element.closest('.field')!.querySelector('input')!
    const isOffered = ({ id, reports }: AdvancePayment) =>
      takesSeveralReports() || !reports?.length || String(id) === input.dataset.value
    const items = advances.filter(isOffered).map(({ id, name }) => ({ id, label: name }))
    openList({
      label: getLocalizedString('lang-advance-payment'),
      items: sortBy(items, 'label'),
      chosen: items.filter(({ id }) => String(id) === input.value),
      hasSearch: true,
      choose: ([advance]) => choose(input, advance && { id: advance.id, name: advance.label }),
    })
  } catch (error) {
    logError(error, 'SELECT_ADVANCE_PAYMENT_ERROR')
    adviseSynchronization()
  }
}

const takesSeveralReports = (): boolean =>
  Boolean(modules.dfh.getCustomFieldConfig(globalConfig.entities.ADVANCE_PAYMENT, null, 'report_ids')?.multiple)
