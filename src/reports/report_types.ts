import { modules } from '../core/registry'
import { openChoices } from '../navigation/choice_field'
import { feedbackModal } from '../navigation/modals'
import type { Tap } from '../navigation/routes'
import { getLocalizedString } from '../ui/localization'
import * as reportTypesRepository from './report_types_repository'

/** Offers the company's types for the form of a report; those that don't take the expense behind it are faded. */
export function selectReportType({ element }: Tap): Promise<unknown> {
  const choices = reportTypesRepository.getLocalReportTypes().map(({ id, name, icon, description, limits }) => ({
    id,
    name,
    icon,
    note: description,
    disabled: Boolean(limits) && !modules.expenseController.isValidExpenseByReportLimits(limits),
  }))
  return openChoices(element, choices, getLocalizedString('lang-no-external-list-data'))
}

/** Explains a type: what it is for. */
export async function openReportTypeModal({ dataset }: HTMLElement): Promise<void> {
  const reportType = reportTypesRepository.findReportTypeById(dataset.reportTypeId)
  if (reportType) await feedbackModal('show', 'report_type_detail_modal', 'center', { reportType })
}
