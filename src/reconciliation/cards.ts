import type { Card } from '../core/records/card'
import { modules } from '../core/registry'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'

/** The user's cards whose movements the service knows, from their bank or from a file that somebody has imported. */
export const getUserCards = (): Card[] =>
  modules.userController
    .getUserCards()
    .filter(({ product_id, manual_import }) => product_id != null || Boolean(manual_import))

/** The card whose movements the user looks at; the first one until they choose, and when theirs is no longer there. */
export function selectedCard(chosen = Number(getJSONFromLocalStorage('selectedCard', null))): number | undefined {
  const cards = getUserCards()
  return (cards.find(({ id }) => id === chosen) ?? cards[0])?.id
}

export const selectCard = (id: number | undefined): void => saveJSONInLocalStorage(id, 'selectedCard')
