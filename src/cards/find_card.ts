import type { ZelCard } from '../core/records/zel_card'
import { downloadUserZelCards } from './downloads'
import { type CardId, getCardById } from './zel_cards'

/** A link can name a card that the phone doesn't know yet. */
export async function findCard(cardId: CardId): Promise<ZelCard | undefined> {
  const known = getCardById(cardId)
  if (known) return known
  await downloadUserZelCards()
  return getCardById(cardId)
}
