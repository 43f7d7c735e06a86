import { minBy } from 'lodash-es'
import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import type { ZelCard, ZelCardLimit } from '../core/records/zel_card'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { round } from '../ui/values/numbers'
import type { LimitBar } from './limit_bars'
import { type CardLimits, getCardLimits, getGenericVelocityLimits } from './limits'
import { askPlatform } from './platform_request'
import { hasProviderFeature } from './programmes'

/** What a card platform says of the company's own account: what can be spent, and what is booked. */
type BusinessBalance = Answer<{ gpa?: { amount: number }[] }>

/** The limits of a card with what is left of each now. */
export async function getZelCardBalances(cardId: number): Promise<ZelCardLimit[]> {
  const path = apiPath('zelCard', cardId, 'actions', 'get-card-balances')
  return dataOf(await apiProvider.sendRequest<Answer<ZelCardLimit[] | null>>('GET', path, companyHeader())) ?? []
}

export const getAccountBalance = (card: ZelCard): Promise<BusinessBalance> =>
  askPlatform('GET', card, 'get-business-balance')

/** What the details of a card are drawn from: its limits, and the company's account for who may see it. */
export type Balances = [limits?: ZelCardLimit[] | false, business?: BusinessBalance | false]

type LimitsData = Partial<Omit<CardLimits, 'dailyVelocityLimit' | 'monthlyVelocityLimit'>> & {
  day_limit?: CardLimits['dailyVelocityLimit']
  month_limit?: CardLimits['monthlyVelocityLimit']
  availableBalance?: string
  bookedBalance?: string
  pendingCharges?: string
}

/** Empty when the card's platform knows no limits. */
export function getLimitsDetailTemplateData(card: ZelCard, [limits, business]: Balances): Partial<LimitsData> {
  if (!hasProviderFeature(card.provider, 'limits')) return {}
  const { dailyVelocityLimit, monthlyVelocityLimit, ...lists } = getCardLimits(limits, card)
  return {
    ...lists,
    day_limit: dailyVelocityLimit,
    month_limit: monthlyVelocityLimit,
    ...(business && accountOf(business)),
  }
}

function accountOf({ data: { gpa = [] } }: BusinessBalance) {
  const [available = 0, booked = 0] = gpa.map(({ amount }) => Number(amount))
  return {
    availableBalance: round(available, 2, true),
    bookedBalance: round(booked, 2, true),
    pendingCharges: round(booked - available, 2, true),
  }
}

/** The general limit of which least is left. */
interface CardBalance extends LimitBar {
  available_balance: string
}

const leftOf = ({ limit_amount, current_balance }: LimitBar) => Math.max(limit_amount - Number(current_balance), 0)

/** What can be paid with a card now. Nothing without an answer, or where its platform has none shown. */
export function getCardBalances({ provider }: ZelCard, [limits]: Balances): CardBalance | undefined {
  if (!hasProviderFeature(provider, 'see-card-balance') || !limits) return undefined
  const narrowest = minBy(getGenericVelocityLimits(limits), leftOf)
  return narrowest && { ...narrowest, available_balance: round(leftOf(narrowest), 2, true) }
}
