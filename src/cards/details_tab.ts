import { getActiveCompanyId } from '../core/current_user'
import { logError } from '../core/logging'
import { modules } from '../core/registry'
import { adviceOn } from '../navigation/feedback'
import { loadPartialTemplate } from '../ui/templates'
import {
  type Balances,
  getAccountBalance,
  getCardBalances,
  getLimitsDetailTemplateData,
  getZelCardBalances,
} from './balances'
import { canManageZelCardLimits } from './helpers'
import { hasProviderFeature } from './programmes'
import { fillTab } from './tab_area'
import type { CardId } from './zel_cards'

/** What the card may still spend, and where. Without an answer what the phone knows of it, which is said then. */
export const loadZelCardScreenDetailsTab = (cardId: CardId): Promise<void> =>
  fillTab(cardId, 'ZEL_CARD_LOADING-DETAILS_EROR', async (card) => {
    const hasLimits = hasProviderFeature(card.provider, 'limits')
    // The balance is what the limits leave.
    const hasBalances = hasLimits || hasProviderFeature(card.provider, 'see-card-balance')
    let problem: string | undefined
    const missed = (error: unknown) => {
      logError(error, 'ZEL_CARD_GETTING_BALANCES_ERROR')
      problem = adviceOn(error, 'lang-default-error')
      return undefined
    }
    const balances: Balances = await Promise.all([
      hasBalances && getZelCardBalances(card.id).catch(missed),
      hasLimits && canManageZelCardLimits() && getAccountBalance(card).catch(missed),
    ])
    const currency = modules.companyRepository.getCompanyCurrencySymbolOrCode(getActiveCompanyId())
    const data = {
      problem,
      limits: getLimitsDetailTemplateData(card, [balances[0] ?? card.limits, balances[1]]),
      card_balance: getCardBalances(card, balances),
      provider: card.provider,
      currency,
      company_currency: currency,
    }
    return (area) => loadPartialTemplate('zel_card_details_tab', area, data)
  })
