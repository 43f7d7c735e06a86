/*
 * Lists the ways to pay, each built from common defaults plus what sets it apart; every call makes
 * new records.
 */
import type { PaymentMethod } from '../../src/core/records/payment_method.ts'

/**
 * One array shared by the methods without entities of their own, so changing it in one changes the
 * others.
 */
const everywhere = [0, 1, 6].map((id) => ({ id }))

/**
 * The extras are spread last and replace the defaults.
 */
const method = (id: number, name: string, icon: string, more: Partial<PaymentMethod> = {}): PaymentMethod => ({
  id,
  name,
  icon,
  active: true,
  is_card: false,
  is_payable: true,
  has_external_conciliation: false,
  entities: everywhere,
  ...more,
})

/** What is paid with a card of the company isn't paid back. */
export const paymentMethods = (): PaymentMethod[] => [
  method(1, 'efectivo', 'icon-money'),
  method(2, 'tarjeta', 'icon-card', { is_card: true, is_payable: false }),
  method(3, 'tarjeta-gas', 'icon-card-gas', { is_payable: false, has_external_conciliation: true }),
  method(4, 'cheque', 'icon-cheque', { active: false }),
  method(5, 'transferencia', 'icon-transfer'),
  method(6, 'paypal', 'icon-paypal', { entities: [{ id: 0 }, { id: 1 }] }),
]
