import type { ZelCard } from '../core/records/zel_card'
import { modules } from '../core/registry'
import { getLocalizedString } from '../ui/localization'
import type { Helpers } from '../ui/templates'
import { getMccGroups } from './mcc_groups'
import { isSwanCardBlockedForPinAttempts } from './pin_block'
import { hasProviderFeature } from './programmes'
import { type CardId, getCardById } from './zel_cards'

const PHYSICAL = 0

const isVirtual = ({ zel_card_type }: ZelCard) => zel_card_type !== PHYSICAL

const isBlockedBySwan = (card: ZelCard) => card.provider === 'SWAN' && isSwanCardBlockedForPinAttempts(card)

/** Who may see what the company has on its own account at a card platform. */
export const canManageZelCardLimits = (): boolean =>
  Boolean(modules.userRepository.currentUserHasPermissionOnAction('manage_zel_card_limits'))

export const cardHelpers: Helpers = {
  /** A number is the id of a card; a text is what it has been read from before. */
  getLast4DigitsOfPanZelCard: (value: unknown) =>
    typeof value === 'number' ? (getCardById(value)?.card_pan_last_four_digits ?? '') : value || '',
  getZelCardLabelByProvider: (cardId: CardId) =>
    getLocalizedString(getCardById(cardId)?.provider === 'CAIXA_MONEY_TO_PAY' ? 'lang-caixa-card' : 'lang-my-zel-card'),
  getZelCardMccItem(code: unknown, key: 'icon' | 'name', provider: string) {
    const trade = Number.parseInt(String(code), 10)
    const family = getMccGroups().find((group) => group.provider === provider && group.mcc_list.includes(trade))
    return family ? family[key] : 'icon-help'
  },
  getZelCardPlasticUrl(card: ZelCard) {
    if (card.provider === 'CAIXA_MONEY_TO_PAY') return 'assets/zel-card-plastic-caixa.png'
    return isVirtual(card) ? 'assets/zel-card-virtualbg@2x.png' : 'assets/zel-card-plastic-bg.png'
  },
}

export const cardConditions: Helpers = {
  isSwanCardBlockedForPinAttempts,
  /** Either way its holder has to wait or to ask. */
  isZelCardSuspended: (card: ZelCard) => card.zel_card_state === 'SUSPENDED' || isBlockedBySwan(card),
  isZelCardSuspendedByAdmin: (card: ZelCard) =>
    card.zel_card_state === 'SUSPENDED_BY_NON_OWNER' || isBlockedBySwan(card),
  zelCardProviderHasFeature: hasProviderFeature,
}
