import { logError } from '../core/logging'
import type { ZelCard } from '../core/records/zel_card'
import { adviceOn } from '../navigation/feedback'
import { currentPage } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { type CardId, getCardById, isCardEditable } from './zel_cards'

const region = (id: string) => currentPage().querySelector<HTMLElement>(`#${id}`)

export function handleZelCardTabs({ hide }: { hide: boolean }): void {
  region('zel-card-tab-selector')?.classList.toggle('display-n', hide)
}

/** The name that the company has given to the card. */
export function handleZelCardDescription({ hide, zel_card }: { hide: boolean; zel_card?: ZelCard }): void {
  const line = region('zel-card-description-header')
  if (!line) return
  line.textContent = zel_card?.description ?? ''
  line.classList.toggle('display-n', hide || !line.textContent)
}

/** In place of the tabs: why the card can't be used, and what its holder can do about it. */
export function handleNonEditableCard({ id, provider, zel_card_state, onboarding_completed }: ZelCard): void {
  const area = region('zel-card-tab-content')
  if (!area) return
  handleZelCardTabs({ hide: true })
  handleZelCardDescription({ hide: true })
  const data = { zel_card_id: id, provider }
  if (zel_card_state === 'TERMINATED') loadPartialTemplate('zel_card_terminated', area, data)
  else if (onboarding_completed === false) loadPartialTemplate('zel_card_unactivated', area, data)
  else area.replaceChildren()
}

type Draw = (area: HTMLElement) => unknown

let questions = 0
let fillAgain = async () => {}

/** For whoever has read that no answer came. */
export const tryAgain = (): Promise<void> => fillAgain()

/**
 * Fills the area below the cards with a tab. What has to be read for it is drawn only while its card and its tab are
 * still the ones that the user looks at.
 */
export async function fillTab(cardId: CardId, tag: string, read: (card: ZelCard) => Promise<Draw>): Promise<void> {
  const [area, card] = [region('zel-card-tab-content'), getCardById(cardId)]
  if (!area || !card) return
  fillAgain = () => fillTab(cardId, tag, read)
  questions += 1
  const question = questions
  const isWanted = () => question === questions && area.isConnected
  if (!isCardEditable(cardId)) {
    handleNonEditableCard(card)
    return
  }
  handleZelCardTabs({ hide: false })
  handleZelCardDescription({ hide: false, zel_card: card })
  area.innerHTML = '<span class="spinner card-wait"></span>'
  try {
    const draw = await read(card)
    if (isWanted()) await draw(area)
  } catch (error) {
    logError(error, tag)
    if (isWanted()) loadPartialTemplate('zel_card_problem', area, { problem: adviceOn(error, 'lang-default-error') })
  }
}
