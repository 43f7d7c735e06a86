import { type Card, cardShape } from './card'
import { _id, moment, number, record, type Shape, word } from './shape'

/** What a bank says of a payment with one of the user's cards; it is reconciled with an expense. */
export interface Movement {
  _id: string
  description: string
  /** Empty where the bank has said none. */
  mov_date: string
  amount: number
  currency_code: string
  /** As it was paid; missing, or in the movement's own currency, when nothing was changed. */
  currency_conversion?: { original_amount: number; original_currency_code: string } | null
  /** As of an expense. */
  conciliation_status: number
  card_id: number
  /** Only when it was asked for. */
  card?: Card
}

export const movementShape: Shape<Movement> = {
  _id,
  amount: number,
  conciliation_status: number,
  card_id: number,
  mov_date: (value) => moment(word(value)),
  currency_conversion: record({ original_amount: number }),
  card: record(cardShape),
}
