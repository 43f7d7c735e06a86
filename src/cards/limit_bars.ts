import type { ZelCardLimit } from '../core/records/zel_card'
import type { TextKey } from '../core/text_keys'
import { getLocalizedString } from '../ui/localization'
import { round } from '../ui/values/numbers'

/** What is spent of a limit, as the screens draw it. */
export interface LimitBar {
  /** What has been spent: a whole number, or a text with two decimals. */
  current_balance: number | string
  limit_amount: number
  window: number
  active: boolean
  /** Above 100 when more was spent; absent for a limit of 0. */
  percentage?: number
  shortLabel?: string
  /** The family of merchants that it is for. */
  mcc_group_id?: number
  name?: string
  restriction_icon?: string
}

/** One of a card, or what stands in for one that a family of merchants doesn't have. */
export type SpendingLimit = Omit<ZelCardLimit, 'id' | 'limit_type'>

/** By the number of the period. */
const shortLabels: TextKey[] = [
  'lang-day-short',
  'lang-week-short',
  'lang-month-short',
  'lang-transaction-short',
  'lang-lifetime-short',
  'lang-quarter-short',
  'lang-semester-short',
  'lang-year-short',
]

export const getGenericLimitLangLabelByWindow = (window: number): string =>
  getLocalizedString(shortLabels[window] ?? '')

/** A platform that sends no balance, or 0 in its place, has it in the limit's link to the card. */
function availableOf({ amount, balance, pivot }: SpendingLimit): number {
  if (balance?.amount) return Number(balance.amount)
  if (pivot && 'balance' in pivot) return Number(pivot.balance ?? 0)
  return Number(balance?.amount ?? amount)
}

export function mapLimitToBarFormat(limit: SpendingLimit): LimitBar {
  const { amount, mcc_group, window, active } = limit
  const spent = amount - availableOf(limit)
  const rounded = round(spent, 2)
  return {
    current_balance: Number.isInteger(rounded) ? rounded : round(spent, 2, true),
    limit_amount: amount,
    restriction_icon: mcc_group?.icon,
    mcc_group_id: mcc_group?.id,
    name: mcc_group?.name,
    window,
    active,
    percentage: Number(amount) === 0 ? undefined : round((spent / amount) * 100, 0),
    shortLabel: getGenericLimitLangLabelByWindow(window),
  }
}

export const mapVelocities = (limits: SpendingLimit[]): LimitBar[] => limits.map(mapLimitToBarFormat)
