import './card_label.css'
import type { Card } from '../../core/records/card'
import { getLocalizedString } from '../localization'
import { escapeMarkup, safeMarkup } from '../templates'

type Named = Pick<Card, 'name' | 'card_num'> & { active?: unknown }

/** How a payment card is named wherever one is shown or chosen: its name and its last digits. */
export function getCreditCardLabel(card: Named | null | undefined) {
  if (!card) return '-'
  const isInactive = card.active != null && Number(card.active) === 0
  const digits = `•••• ${card.card_num?.slice(-4) ?? ''}`
  const state = isInactive ? ` (${getLocalizedString('lang-credit-card-inactive')})` : ''
  return safeMarkup(
    `<span class="card-label-name">${escapeMarkup(card.name)}</span><span> / </span><span>${escapeMarkup(digits + state)}</span>`,
  )
}
