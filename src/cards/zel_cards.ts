import { isDelegatedSession } from '../core/current_user'
import { features } from '../core/features'
import type { ZelCard } from '../core/records/zel_card'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'

/** Ids come from records, or as the text of an attribute. */
export type CardId = number | string | null | undefined

const key = 'zel_cards'

const isOf = (cardId: CardId) => (card: ZelCard) => Number(card.id) === Number.parseInt(String(cardId), 10)

/** The company cards of the user, in the order in which they are shown; a new copy each time. */
export const getUserCards = (): ZelCard[] => getJSONFromLocalStorage<ZelCard[]>(key, [])

/** Of the first card, in a session of the user's own; false when there is none. */
export const shownCardDigits = (): string | false =>
  (!isDelegatedSession() &&
    features.hasFeature(features.FEATURE_ZEL_CARDS) &&
    getUserCards()[0]?.card_pan_last_four_digits) ||
  false

export const storeUserCards = (cards: ZelCard[]): void => saveJSONInLocalStorage(cards, key)

export const getCardById = (cardId: CardId): ZelCard | undefined => getUserCards().find(isOf(cardId))

export const isCardUnactivated = (cardId: CardId): boolean => getCardById(cardId)?.zel_card_state === 'UNACTIVATED'

/** Its holder can do something with it: it is taken into use, and the company has not blocked it. */
export function isCardEditable(cardId: CardId): boolean {
  const card = getCardById(cardId)
  return card?.onboarding_completed === true && card.zel_card_state !== 'TERMINATED'
}

/** 0 for a card that isn't listed. */
export const getIndexOfCard = (card?: Pick<ZelCard, 'id'>): number =>
  Math.max(
    getUserCards().findLastIndex(({ id }) => id === card?.id),
    0,
  )

let changes = 0
/** Another number as soon as a card has changed: a list that was asked for before doesn't know of it. */
export const getCardsVersion = (): number => changes

/** Puts what the server says of a card now in the place of what it said before. */
export function updateLocalZelCard(cardId: CardId, card: ZelCard): void {
  if (!card?.id) throw new Error('The service has answered without the card')
  changes += 1
  storeUserCards(getUserCards().map((stored) => (isOf(cardId)(stored) ? card : stored)))
}
