import { apiPath } from '../core/config/global'
import { companyHeader, getActiveCompanyId } from '../core/current_user'
import { features } from '../core/features'
import { logError } from '../core/logging'
import type { ZelCard, ZelCardMccGroup } from '../core/records/zel_card'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { storeGeneralLimits } from './general_limits'
import { storeMccGroups } from './mcc_groups'
import { getCardsVersion, storeUserCards } from './zel_cards'

const query = {
  paginate: false,
  with: 'limits,limits.mccGroup,limits.midGroup',
  zel_card_states: 'UNACTIVATED,ACTIVE,SUSPENDED,TERMINATED,SUSPENDED_BY_NON_OWNER',
}

const hasCards = () => features.hasFeature(features.FEATURE_ZEL_CARDS)

/** Replaces the stored cards, the newest first; false when they can't be had, and the old ones stay. */
export async function downloadUserZelCards(): Promise<boolean> {
  if (!hasCards()) {
    storeUserCards([])
    return true
  }
  try {
    const version = getCardsVersion()
    const cards = dataOf(await ask<Answer<ZelCard[]>>(apiPath('zelCard'), companyHeader(), query))
    if (!cards) return false
    // A card that was blocked or taken into use meanwhile would look as it did before.
    if (getCardsVersion() !== version) return downloadUserZelCards()
    storeUserCards([...cards].reverse())
    return true
  } catch (error) {
    logError(error, 'ZEL_CARD_DOWNLOAD_CARDS_ERRORR')
    return false
  }
}

interface CompanyLimits {
  amount_month_limit?: number | null
  amount_day_limit?: number | null
}

/** What the company's cards may spend when they have no limit of their own. */
export async function getZelCardGeneralLimits(): Promise<true> {
  try {
    const path = apiPath('company', getActiveCompanyId(), 'actions', 'check-limits')
    const limits = dataOf(await apiProvider.sendRequest<Answer<CompanyLimits | null>>('POST', path, companyHeader()))
    storeGeneralLimits(limits?.amount_month_limit, limits?.amount_day_limit)
  } catch (error) {
    logError(error, 'ZEL_CARD_GENERAL_LIMITS_ERROR')
  }
  return true
}

export async function downloadMccGroups(): Promise<true | []> {
  if (!hasCards()) {
    storeMccGroups([])
    return true
  }
  try {
    const path = apiPath('mccGroups')
    storeMccGroups(dataOf(await ask<Answer<ZelCardMccGroup[]>>(path, companyHeader(), { paginate: false })))
    return true
  } catch (error) {
    logError(error, 'GETTING_MCC_GROUPS_ERROR')
    return []
  }
}
