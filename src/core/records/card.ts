import { number, type Shape } from './shape'

/** A bank card of the user; expenses name it by `card_id`. */
export interface Card {
  id: number
  name: string
  card_num?: string
  active: boolean | number
  product_id?: number | null
  manual_import?: boolean | number
}

export const cardShape: Shape<Card> = {
  id: number,
  product_id: number,
}
