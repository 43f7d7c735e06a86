import './card_steps.css'
import { getActiveCompanyId } from '../core/current_user'
import type { ZelCard } from '../core/records/zel_card'
import { modules } from '../core/registry'
import { noteAsStored } from '../navigation/touched_fields'
import { currentPage, loader } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { getCardLimits } from './limits'
import { questions } from './questions'

/** What the activation shows of a card at a time: a template with its data. */
export interface Step {
  step: string
  zel_card_id: number
  [more: string]: unknown
}

const choosePin = ({ id }: ZelCard): Step => ({ step: 'zel_card_pin_selector', zel_card_id: id })

/** A card in use gets other answers; a new one its first. */
export const answerQuestions = ({ id, onboarding_completed }: ZelCard): Step => ({
  step: 'zel_card_3ds_questions',
  zel_card_id: id,
  is_edit: onboarding_completed === true,
  rows: [1, 2, 3],
  questions,
})

/** What the company allows with the card: its holder has to know it. */
const acceptRestrictions = (card: ZelCard): Step => ({
  step: 'zel_card_restrictions_info_screen',
  zel_card_id: card.id,
  card_limits: getCardLimits(card.limits, card),
  currency: modules.companyRepository.getCompanyCurrencySymbolOrCode(getActiveCompanyId()),
})

/** Nothing for the cards of a platform that asks its holders nothing. */
export function firstStepOf(card: ZelCard): Step | undefined {
  if (card.provider === 'SWAN') return acceptRestrictions(card)
  if (card.provider !== 'HUBUC') return undefined
  return card.onboarding_completed === true ? answerQuestions(card) : choosePin(card)
}

export function showStep(step: Step): void {
  const page = currentPage()
  const stepper = page.querySelector<HTMLElement>('#card-activation-stepper')
  if (!stepper) return
  loadPartialTemplate(step.step, stepper, step)
  noteAsStored(stepper)
  page.scrollTop = 0
  page.focus({ preventScroll: true })
}

export function loadResumeScreen(card: ZelCard): void {
  showStep(acceptRestrictions(card))
  loader('hide')
}
