import { listIfAny, number, type Shape } from './shape'

/** A way to pay that the company knows; expenses name it by `payment_method_id`. */
export interface PaymentMethod {
  id: number
  /** The older key of expenses; "lang-payment-method-" and it give the label. */
  name: string
  icon?: string
  /** Only false makes it inactive. */
  active?: boolean
  is_card?: boolean
  /** Missing = paid back to the employee. */
  is_payable?: boolean
  has_external_conciliation?: boolean
  /** The kinds of records it may be used on. */
  entities?: { id: number }[]
  catalogues?: { id: number; pivot?: { active?: boolean; extra_data?: Record<string, unknown> | null } }[]
}

/** Names a set of overrides that a user or a company carries. */
export interface Catalogue {
  id: number
  element_type: string
}

export const paymentMethodShape: Shape<PaymentMethod> = {
  id: number,
  entities: listIfAny({ id: number }),
  catalogues: listIfAny({ id: number }),
}
