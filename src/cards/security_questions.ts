/*
 * Collects a card's security questions with their answers, checks them on the phone and sends them
 * to the service. Tapping the button reads the form first; only a complete set without repetitions
 * for a known card is sent. What follows depends on the card: one still being set up goes on with
 * its activation, one in use returns to the screen before.
 */
import { logError } from '../core/logging'
import type { ZelCard } from '../core/records/zel_card'
import { controller } from '../core/registry'
import { sessionAtWork } from '../core/session_at_work'
import { adviceOn, canReachServer, say } from '../navigation/feedback'
import { app_history } from '../navigation/history'
import { keepForm } from '../navigation/typed_forms'
import { getLocalizedString } from '../ui/localization'
import { loader, watchScreen } from '../ui/page'
import { loadResumeScreen } from './activation_steps'
import { cardAction } from './card_action'
import { type CardId, getCardById } from './zel_cards'

interface Answered {
  question: string
  answer: string
}

/** For a card in use the screen of the activation shows its questions. */
export async function open3dsScreen({ dataset }: HTMLElement): Promise<void> {
  if (!canReachServer()) return
  await controller.activate_zel_card_screen('slide:up', dataset.id)
}

/** The answers travel once, and the phone keeps none. */
export async function create3dsQuestions(cardId: CardId, questions: Answered[]): Promise<boolean> {
  try {
    const { success } = await cardAction<{ success?: boolean }>(cardId, 'create-3ds-questions', { questions })
    // Anything but a literal `true` counts as not taken; the caller turns that into an error.
    return success === true
  } catch (error) {
    logError(error, 'ZEL_CARD_CREATE_3DS_QUESTION_ERROR')
    throw error
  }
}

/** A question is longer than a line: the field shows all of it. */
export function showChosenQuestion(field: HTMLElement): void {
  const { selectedOptions } = field as HTMLSelectElement
  field.previousElementSibling!.textContent = selectedOptions[0]?.text ?? ''
}

/** The questions with their answers; nothing while some are missing or a question stands there twice, which is marked. */
function readAnswers(form: HTMLElement): Answered[] | undefined {
  const rows = [...form.querySelectorAll<HTMLElement>('.js-card-question')].map((row) => ({
    row,
    question: row.querySelector('select')!,
    answer: row.querySelector('input')!,
  }))
  let firstWrong: HTMLElement | undefined
  for (const { row, question, answer } of rows) {
    // Marks both rows of a pair: with q1, q2, q1 chosen, the first and the third are wrong.
    const isRepeated = rows.some((other) => other.row !== row && other.question.value === question.value)
    // Only empty fields are marked as invalid themselves; a repeated question shows in its row's
    // error text alone.
    for (const field of [question, answer]) field.ariaInvalid = field.value === '' ? 'true' : null
    const isWrong = isRepeated || question.value === '' || answer.value === ''
    row.querySelector('.field-error')!.classList.toggle('visibility-h', !isWrong)
    // The first wrong row keeps the focus. Its answer gets it if empty, otherwise the question,
    // which is then missing or repeated.
    if (isWrong) firstWrong ??= answer.value === '' ? answer : question
  }
  firstWrong?.focus()
  if (firstWrong) return undefined
  return rows.map(({ question, answer }) => ({ question: question.value, answer: answer.value }))
}

export async function onSendZelCard3dsQuestions(button: HTMLElement): Promise<void> {
  const form = button.closest<HTMLElement>('#card-pin-form')!
  const questions = readAnswers(form)
  const card = getCardById(button.dataset.id)
  // The form has been checked by now, so its errors show even if the card isn't found.
  if (questions && card) await keepForm(form, saveAnswers(card, questions))
}

async function saveAnswers(card: ZelCard, questions: Answered[]): Promise<void> {
  const [session, isSameScreen] = [sessionAtWork(), watchScreen()]
  loader('show')
  try {
    // Thrown so that a refusal by the service takes the same way as a failed request.
    if (!(await create3dsQuestions(card.id, questions))) throw new Error('The service has not taken the answers')
  } catch (error) {
    logError(error, '3DS_QUESTIONS_ERROR')
    loader('hide')
    // A failure is told even on another screen, as long as the session lasts; success below stays
    // silent once the user has left.
    if (!session.aborted) say('problem', adviceOn(error, 'lang-default-error'), { time: 2000 })
    return
  }
  loader('hide')
  if (!isSameScreen()) return
  if (card.onboarding_completed !== true) return loadResumeScreen(card)
  say('done', getLocalizedString('lang-3d-secure-correct'))
  app_history.goBack(true)
}
