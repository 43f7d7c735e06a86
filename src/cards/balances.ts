import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import type { ZelCard, ZelCardLimit } from '../core/records/zel_card'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { round } from '../ui/values/numbers'
import { type CardLimits, getCardLimits } from './limits'
import { askPlatform } from './platform_request'
import { hasProviderFeature } from './programmes'

/** What a card platform says of the company's own account: what can be spent, and what is booked. */
type BusinessBalance = Answer<{ gpa?: { amount: number }[] }>

/** The limits of a card with what is left of each now. */
export async function getZelCardBalances(cardId: number): Promise<ZelCardLimit[]> {
  const path = apiPath('zelCard', cardId, 'actions', 'get-card-balances')
  return (await apiProvider.sendRequest<Answer<ZelCardLimit[]>>('GET', path, companyHeader())).data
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

interface CardFigures {
  max_balance?: number
  current_balance?: number
  pending_charges?: number
}

interface CardBalance extends Required<CardFigures> {
  shortLabel: string
  percentage: number
  available_balance: number
}

/** What has been paid of a card's own balance; empty when its platform tells no balance. No request brings the figures yet. */
export function getCardBalances(
  { provider }: ZelCard,
  { max_balance = 0, current_balance = 0, pending_charges = 0 }: CardFigures = {},
): Partial<CardBalance> {
  if (!hasProviderFeature(provider, 'see-card-balance')) return {}
  return {
    shortLabel: '',
    percentage: max_balance > 0 && current_balance > 0 ? (current_balance / max_balance) * 100 : 0,
    current_balance,
    max_balance,
    pending_charges,
    available_balance: max_balance - current_balance,
  }
}
