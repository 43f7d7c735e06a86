/*
 * Downloads the company's payment methods into local storage and answers questions about them from
 * there. Lookups go through the stored list and never ask the server, so before a first download
 * the list is empty, a method is undefined and a flag is false.
 */
import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { logError } from '../core/logging'
import type { PaymentMethod } from '../core/records/payment_method'
import { dataOf } from '../core/requests/answers'
import { apiProvider } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'
import { saveJSONInLocalStorage } from '../core/storage'
import { storedRecord } from '../core/stored_record'

/** The ways to pay that the company knows. */
export const paymentMethodController = {
  /** False when it failed: the old ones stay in use. */
  async downloadPaymentMethods(): Promise<boolean> {
    try {
      const path = withParams(apiPath('payment_methods'), { with: 'entities' })
      // The write comes last: an error while asking or unpacking skips it, which keeps the former
      // list.
      saveJSONInLocalStorage(dataOf(await apiProvider.sendRequest('GET', path, companyHeader())), 'payment_methods')
      return true
    } catch (error) {
      logError(error, 'DOWNLOADING_PAYMENT_METHODS_ERROR')
      return false
    }
  },

  getAllPaymentMethods: () => storedRecord<PaymentMethod[]>('payment_methods', []),

  /** Ids of forms are texts. */
  getPaymentMethodById(id: unknown): PaymentMethod | undefined {
    // '5' becomes 5; null or an empty text becomes NaN, which equals no id, so nothing is found.
    const number = Number.parseInt(String(id), 10)
    return paymentMethodController.getAllPaymentMethods().find((method) => method.id === number)
  },

  hasExternalConciliation: (id: unknown): boolean =>
    paymentMethodController.getPaymentMethodById(id)?.has_external_conciliation ?? false,
}

export type PaymentMethodController = typeof paymentMethodController
