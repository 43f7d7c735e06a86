import { ids, listIfAny, moment, number, record, type Shape, word } from './shape'

/** A payment card that the company hands out; its platform keeps it. */
export interface ZelCard {
  id: number
  provider: ZelCardProvider
  zel_card_state: 'UNACTIVATED' | 'ACTIVE' | 'SUSPENDED' | 'SUSPENDED_BY_NON_OWNER' | 'TERMINATED'
  zel_card_state_reason?: string | null
  /** UTC; when a card can be used again after wrong PINs. */
  zel_card_pin_request_timestamp?: string | null
  onboarding_completed: boolean
  /** 0 physical, 1 virtual. */
  zel_card_type: number
  description: string
  card_pan_last_four_digits: string
  /** The platform's names for the holder and the card. */
  zel_card_user_token: string
  zel_card_provider_card_token: string
  /** The programme of the company that it belongs to. */
  zel_card_company_id: number
  limits?: ZelCardLimit[]
}

export type ZelCardProvider = 'SWAN' | 'HUBUC' | 'CAIXA_MONEY_TO_PAY'

/** What a card may spend: in all, in a family of merchants, or with a single group of them. */
export interface ZelCardLimit {
  id: number
  /** 0 within a period, 1 for each payment. */
  type: number
  /** 0 day, 1 week, 2 month, 3 payment, 4 lifetime, 5 quarter, 6 half a year, 7 year. */
  window: number
  amount: number
  active: boolean
  /** 1 the whole card, 2 allowed merchants, 3 forbidden ones. */
  limit_type: number
  mcc_group_id?: number | null
  mcc_group?: ZelCardMccGroup | null
  mid_group_id?: number | null
  mid_group?: { id: number; name: string; url_image: string } | null
  /** What is left of it: as the platform says now, and as it was when the card was downloaded. */
  balance?: { amount: number }
  pivot?: { balance: number | null }
  /** On which days a payment may be made, for a limit of single payments. */
  weekdays?: unknown[]
}

/** A family of merchants, by the category codes that the card networks give them. */
export interface ZelCardMccGroup {
  id: number
  name: string
  icon: string
  provider: ZelCardProvider
  mcc_list: number[]
}

export interface ZelCardMovement {
  _id: string
  /** Empty where the bank has said none. */
  mov_date: string
  /** In the company's currency; what was paid is positive. */
  amount: number
  status: 'PENDING' | 'COMPLETED' | 'DECLINED' | 'CANCELLED'
  /** "FUNDING" = money that came back. */
  action: string
  card_acceptor: { name: string; mcc: string }
  currency_conversion?: { original_amount: number; original_currency_code: string } | null
  atm_withdrawal: boolean
  expense_ids: { expense_id: string }[]
}

export const zelCardLimitShape: Shape<ZelCardLimit> = {
  id: number,
  type: number,
  window: number,
  amount: number,
  limit_type: number,
  mcc_group_id: number,
  mid_group_id: number,
  balance: record({ amount: number }),
  pivot: record({ balance: number }),
}

export const zelCardShape: Shape<ZelCard> = {
  id: number,
  zel_card_type: number,
  zel_card_company_id: number,
  limits: listIfAny(zelCardLimitShape),
}

export const zelCardMovementShape: Shape<ZelCardMovement> = {
  amount: number,
  mov_date: (value) => moment(word(value)),
  expense_ids: listIfAny(),
}

export const mccGroupShape: Shape<ZelCardMccGroup> = { id: number, mcc_list: ids }
