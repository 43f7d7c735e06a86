import { keepInState } from '../core/state_models'
import { langText } from '../ui/helpers/localized'
import { part } from '../ui/page'
import { selectorWithSearch } from '../ui/selector/selector_with_search'
import { loadPartialTemplate } from '../ui/templates'
import { feedbackModal } from './modals'
import { closeTopmostContainer, isPageInPageShowing, pageInPage } from './panels'
import { placeOf } from './routes'

/**
 * A field of a form that is filled from a list, drawn by the template "choice_field". It writes into the form that it
 * lies in, and keeps the choice in the form's state where the form has one.
 */
export interface Choice {
  id: number
  name: string
  icon?: string
  /** A line about it. */
  note?: string
  /** What else the search finds it by. */
  alsoFoundBy?: string
  disabled?: boolean
}

/** Opens the list of a tapped field: in the sheet, or above it when the form lies there itself. */
export async function openChoices(opener: HTMLElement, choices: Choice[], noChoicesText: string): Promise<void> {
  // The user may have left the form while the choices were read.
  if (!opener.isConnected) return
  const input = inputOf(opener)
  const place = placeOf(opener)
  const isAboveSheet = isPageInPageShowing()
  const title = labelOf(opener)
  const opening = isAboveSheet && feedbackModal('show', 'search_feedback_modal', 'center', { title })
  if (!isAboveSheet) loadPartialTemplate('navigable_page_in_page', part('.page-in-page'), { title })
  const container = part(isAboveSheet ? '.mensaje .js-choices' : '.page-in-page .js-left-container')
  selectorWithSearch.loadSelector(container, {
    items: choices,
    chosen: [Number.parseInt(input.value, 10)],
    noOptionsText: noChoicesText,
    choose([chosen]) {
      // The form may have been drawn anew meanwhile.
      const field = place.querySelector<HTMLInputElement>(`input[name="${input.name}"]`)
      if (field) choose(field, chosen && { id: chosen.id, name: chosen.name })
      closeTopmostContainer()
    },
  })
  await (opening || pageInPage('show'))
}

/** Puts a choice into a field, or empties it. Whatever depends on the field hears of it as of any other change. */
export function choose(input: HTMLInputElement, choice?: { id: number | string; name: string }): void {
  const field = input.closest('.field')!
  input.value = String(choice?.id ?? '')
  const button = field.querySelector<HTMLElement>('.field-choice')
  const text = field.querySelector('.js-chosen')
  if (text && choice) text.textContent = choice.name
  else if (text) text.innerHTML = langText(button?.dataset.prompt ?? '')
  button?.classList.toggle('field-empty', !choice)
  field.querySelector('.js-empty-choice')?.classList.toggle('display-n', !choice)
  keepInState(input, choice ?? null)
  for (const type of ['input', 'change']) input.dispatchEvent(new Event(type, { bubbles: true }))
}

/** Without the sign of a mandatory field. */
const labelOf = (control: HTMLElement) =>
  control
    .closest('.field')!
    .querySelector('.field-label')
    ?.textContent.replace(/\s*\*\s*$/, '')

const inputOf = (control: HTMLElement) => control.closest('.field')!.querySelector<HTMLInputElement>('input')!

export const emptyField = (button: HTMLElement): void => choose(inputOf(button))
