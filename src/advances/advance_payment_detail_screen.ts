import './advances.css'
import { globalConfig } from '../core/config/global'
import { features } from '../core/features'
import { OPEN } from '../core/records/report_status'
import { modules } from '../core/registry'
import type { TextKey } from '../core/text_keys'
import { fillContextMenu } from '../navigation/context_menu'
import { list_items } from '../ui/list_items'
import { getLocalizedString } from '../ui/localization'
import { currentPage } from '../ui/page'
import { appStatusManager } from '../ui/status_store'
import { type AdvanceDetailData, getAdvancePaymentDetailData } from './advance_detail'
import { getAdvancePaymentById, getAdvancePaymentLinesbyAdvancePayment } from './advance_repository'
import { isStatusOfType } from './advance_status_repository'

/** One of the user's own advances, as it is known on the phone. */
export async function load(id: string): Promise<AdvanceDetailData> {
  const isSetAgainstReports = features.hasFeature(features.ADVANCE_PAYMENT_REPORT_ATTACH_FEATURE)
  const [advancePayment, lines, reports] = await Promise.all([
    getAdvancePaymentById(id),
    getAdvancePaymentLinesbyAdvancePayment(id),
    isSetAgainstReports ? modules.reportRepository.getReportsFromFile() : undefined,
  ])
  const { workflow_id, status_id, company_id, department_id } = advancePayment
  const { getCurrentUserId, getCurrentUserRoleId } = modules.userController
  const role = getCurrentUserRoleId(company_id, department_id)
  const actions = modules.workflows.getAvailableActions(workflow_id, status_id, getCurrentUserId(), role)
  return getAdvancePaymentDetailData({ advancePayment, lines, actions, reports })
}

const isOpen = ({ advancePayment }: AdvanceDetailData): boolean => isStatusOfType(OPEN, advancePayment.status_id)

/** Its button adds a line, which only an open advance takes. */
export const hasActionBar = (data: AdvanceDetailData): boolean =>
  isOpen(data) && modules.dynamicFieldsController.canFillRecord(globalConfig.entities.ADVANCE_PAYMENT_LINE)

export function afterRender(data: AdvanceDetailData): Promise<void> {
  const { _id: id = '' } = data.advancePayment
  appStatusManager.setStatus(data.advancePayment, 'advance_payment')
  const option = (name: TextKey, more: object) => ({ name: getLocalizedString(name), ...more, data_attributes: { id } })
  fillContextMenu([
    isOpen(data) &&
      modules.dynamicFieldsController.canFillRecord(globalConfig.entities.ADVANCE_PAYMENT) &&
      option('lang-edit-advance-payment', { event_class: 'js-edit-advance-payment' }),
    isOpen(data) &&
      option('lang-delete-advance-payment', { color: 'color-3', event_class: 'js-delete-advance-payment' }),
  ])
  return list_items.initSwipe(currentPage().querySelectorAll<HTMLElement>('.js-list-item'))
}
