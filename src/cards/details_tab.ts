import { getActiveCompanyId } from '../core/current_user'
import { modules } from '../core/registry'
import { adviceOn, showErrorToast } from '../navigation/feedback'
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

/** What the card may still spend, and where. */
export const loadZelCardScreenDetailsTab = (cardId: CardId): Promise<void> =>
  fillTab(cardId, 'ZEL_CARD_LOADING-DETAILS_EROR', async (card) => {
    const hasLimits = hasProviderFeature(card.provider, 'limits')
    const showsAccount = hasLimits && canManageZelCardLimits()
    const balances: Balances = await Promise.all([
      hasLimits && getZelCardBalances(card.id),
      showsAccount && getAccountBalance(card),
    ])
    const currency = modules.companyRepository.getCompanyCurrencySymbolOrCode(getActiveCompanyId())
    const data = {
      limits: getLimitsDetailTemplateData(card, balances),
      card_balance: getCardBalances(card),
      provider: card.provider,
      currency,
      company_currency: currency,
    }
    return (area) => {
      loadPartialTemplate('zel_card_details_tab', area, data)
      // The account looks empty without an answer.
      if (showsAccount && !balances[1]) showErrorToast(adviceOn(undefined, 'lang-server-unavailable'))
    }
  })
