import { apiPath } from '../../core/config/global'
import { companyHeader } from '../../core/current_user'
import { logError } from '../../core/logging'
import type { PaymentMethod } from '../../core/records/payment_method'
import { dataOf } from '../../core/requests/answers'
import type { Answer } from '../../core/requests/api_provider'
import { ask } from '../../core/requests/ask'
import { saveJSONInLocalStorage } from '../../core/storage'
import { storedRecord } from '../../core/stored_record'

/** False when it failed: the old ones stay in use. */
export async function downloadPaymentMethods(): Promise<boolean> {
  try {
    const answer = await ask<Answer>(apiPath('payment_methods'), companyHeader(), { with: 'entities' })
    saveJSONInLocalStorage(dataOf(answer), 'payment_methods')
    return true
  } catch (error) {
    logError(error, 'DOWNLOADING_PAYMENT_METHODS_ERROR')
    return false
  }
}

const isActive = ({ active }: PaymentMethod) => active !== false

/** The ways to pay that the company knows, in its order. */
export function getAllPaymentMethods(onlyActive = false): PaymentMethod[] {
  const methods = storedRecord<PaymentMethod[]>('payment_methods', [])
  return onlyActive ? methods.filter(isActive) : methods
}

/** Ids of forms are texts. */
export function getPaymentMethodById(id: unknown): PaymentMethod | undefined {
  const number = Number.parseInt(String(id), 10)
  return getAllPaymentMethods().find((method) => method.id === number)
}

/** Paying with it names a bank card. */
export const isCardPaymentMethod = (id: unknown): boolean => getPaymentMethodById(id)?.is_card ?? false

export const hasExternalConciliation = (id: unknown): boolean =>
  getPaymentMethodById(id)?.has_external_conciliation ?? false
