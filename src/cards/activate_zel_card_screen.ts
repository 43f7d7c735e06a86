import { logError } from '../core/logging'
import { controller } from '../core/registry'
import { adviceOn, say } from '../navigation/feedback'
import { app_history } from '../navigation/history'
import { currentPage, loader, watchScreen } from '../ui/page'
import { answerQuestions, firstStepOf, type Step, showStep } from './activation_steps'
import { findCard } from './find_card'
import { closePinWidget, getOneTimeToken, openPinWidget } from './pin_widget'
import { type CardId, getCardById } from './zel_cards'

/** What its holder has to do before a card can be used; for a card in use its questions. */
export async function load(cardId: CardId): Promise<Step | undefined> {
  const card = await findCard(cardId)
  const step = card && firstStepOf(card)
  if (!step) void controller.zel_card_screen('slide:right', cardId)
  return step
}

export async function afterRender(step: Step): Promise<void> {
  // Whoever goes back has photographed the card already.
  app_history.removeTemplateFromHistory('camera')
  if (step.step === 'zel_card_pin_selector') await startPinWidget(step.zel_card_id)
}

async function startPinWidget(cardId: number): Promise<void> {
  const isSameScreen = watchScreen()
  loader('show')
  try {
    const token = await getOneTimeToken(cardId)
    const [card, frame] = [getCardById(cardId), currentPage().querySelector<HTMLIFrameElement>('#change-pin-iframe')]
    if (isSameScreen() && card && frame) openPinWidget(frame, card, token, setCardInitialPin)
  } catch (error) {
    logError(error, 'ZEL_CARD_ONE_TIME_TOKEN_ERROR')
    if (!isSameScreen()) return
    loader('hide')
    say('problem', adviceOn(error, 'lang-default-error'))
  }
}

/** The card has its PIN; the questions come next. */
export function setCardInitialPin(): void {
  const card = getCardById(currentPage().querySelector<HTMLElement>('#card-pin-form')?.dataset.id)
  loader('hide')
  if (card) showStep(answerQuestions(card))
}

export const leave = (): void => closePinWidget()
