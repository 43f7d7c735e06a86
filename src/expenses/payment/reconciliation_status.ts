import { isEmpty } from 'lodash-es'
import type { Expense } from '../../core/records/expense'
import { hasExternalConciliation, isCardPaymentMethod } from './payment_methods'

/** Stored, or as its form gives it: there, numbers may be texts. */
type Reconcilable = {
  [Name in keyof Pick<Expense, 'card_id' | 'payment_method_id' | 'conciliation_status' | 'movement_ids'>]?: unknown
}

const INSIDE = [1, 2, 3, 4]
const OUTSIDE = 5

/** Paid by bank card: there will be a movement for it. */
export const isConciliable = ({ card_id, payment_method_id }: Reconcilable): boolean =>
  card_id != null || isCardPaymentMethod(payment_method_id)

export const isInternallyConciliated = ({ conciliation_status, movement_ids }: Reconcilable): boolean =>
  INSIDE.includes(Number(conciliation_status)) || !isEmpty(movement_ids)

export const hasExternallyConciliatedStatus = ({ conciliation_status }: Reconcilable): boolean =>
  Number(conciliation_status) === OUTSIDE

/** The status alone doesn't count once its payment method is no longer reconciled outside. */
export const isExternallyConciliated = (expense: Reconcilable): boolean =>
  hasExternallyConciliatedStatus(expense) && hasExternalConciliation(expense.payment_method_id)

export const isConciliated = (expense: Reconcilable): boolean =>
  isInternallyConciliated(expense) || isExternallyConciliated(expense)
