import { getCurrentUserActiveCompany } from '../core/current_user'
import { features } from '../core/features'
import { OPEN } from '../core/records/report_status'
import { modules } from '../core/registry'

export const showAdvancePaymentsOption = (): boolean =>
  features.hasFeature(features.FEATURE_ADVANCE_PAYMENTS, getCurrentUserActiveCompany()?.id) &&
  modules.userRepository.getActionsPermission(['show_advance_payments']).show_advance_payments === true

/** Nothing for what the company's catalogue doesn't have. */
const typeOf = (statusId?: number | string | null): number | undefined =>
  modules.workflows.findAdvancePaymentStatus(statusId)?.type_id

/** With its lines. Advances in a status that nobody knows can be changed: the server has the last word. */
export const canEditAdvancePayment = (statusId?: number | string | null, isMyTeam = false): boolean =>
  !isMyTeam && (typeOf(statusId) ?? OPEN) === OPEN

/** Whether the list offers to delete an advance. One in the very first status is only deleted from its own menu. */
export function canDeleteAdvancePayment(statusId?: number | string | null, id?: string): boolean {
  const type = typeOf(statusId)
  return Boolean(id) && (type === undefined || (type === OPEN && Number(statusId) !== 0))
}
