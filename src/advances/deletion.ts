import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { features } from '../core/features'
import { modules } from '../core/registry'
import { apiProvider } from '../core/requests/api_provider'
import { askBeforeDeletion, deleteRecord } from '../navigation/delete_record'
import { canReachServer } from '../navigation/feedback'
import { contextMenu, isContextMenuShowing } from '../navigation/panels'
import * as advancePaymentsRepository from './advance_repository'

export async function deleteAdvancePaymentEventHandler({ dataset: { id = '' } }: HTMLElement): Promise<void> {
  if (isContextMenuShowing()) await contextMenu('hide', 'top')
  const title = 'lang-delete-advance-payment'
  if (canReachServer()) await askBeforeDeletion(title, `${title}-confirmation`, 'deleteAdvancePayment', id)
}

export async function deleteAdvancePaymentLineEventHandler({ dataset: { id = '' } }: HTMLElement): Promise<void> {
  const title = 'lang-delete-advance-payment-line'
  if (canReachServer()) await askBeforeDeletion(title, `${title}-confirmation`, 'deleteAdvancePaymentLine', id)
}

/** The server deletes its lines too, and sets its reports free. */
export const deleteAdvancePayment = (id: string): Promise<void> =>
  deleteRecord({
    id,
    request: () => apiProvider.sendRequest('DELETE', apiPath('advance_payments', id), companyHeader()),
    forget: () =>
      Promise.all([
        advancePaymentsRepository.removeAdvancePayment(id),
        features.hasFeature(features.ADVANCE_PAYMENT_REPORT_ATTACH_FEATURE) &&
          modules.reportController.downloadReports(),
      ]),
    problem: 'lang-delete-advance-payment-error',
    errorTag: 'AdvancePaymentsController.deleteAdvancePayment',
  })

export const deleteAdvancePaymentLine = (id: string): Promise<void> =>
  deleteRecord({
    id,
    request: () => apiProvider.sendRequest('DELETE', apiPath('advance_payment_lines', id), companyHeader()),
    forget: () => advancePaymentsRepository.removeAdvancePaymentLine(id),
    problem: 'lang-delete-advance-payment-line-error',
    errorTag: 'AdvancePaymentsController.deleteAdvancePaymentLine',
  })
