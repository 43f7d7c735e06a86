import { animateDropdown } from '../ui/animations'
import { type EventRow, tap } from './events'
import { placeOf } from './routes'
import { arrowKeyEventHandler, customCheckUniqueEventHandler } from './single_choice'

/** Controls that many screens share. */
export const controlEvents: EventRow[] = [
  ['input', 'keydown', keyDownEvent],
  ['[role="button"]', 'keydown', pressEventHandler],
  ['.js-list-item', 'keydown', deleteKeyEventHandler],
  ['.js-custom-check-unique', tap, customCheckUniqueEventHandler],
  ['[role="radio"]', 'keydown', arrowKeyEventHandler],
  ['.js-dropdown', tap, dropdownEventHandler],
  ['.empty, .error-rectangle', 'input change', unmark],
]

/** Takes back what a form has marked as missing or wrong. */
export function unmark(marked: Element): void {
  marked.classList.remove('empty', 'error-rectangle')
  marked.ariaInvalid = null
}

/** Enter closes the soft keyboard. */
function keyDownEvent(input: HTMLElement, event: Event): void {
  if ((event as KeyboardEvent).key === 'Enter') input.blur()
}

/** What only looks like a button answers the keys of one. */
function pressEventHandler(button: HTMLElement, event: Event): void {
  const { key, repeat } = event as KeyboardEvent
  if (event.target !== button || button instanceof HTMLButtonElement || !['Enter', ' '].includes(key)) return
  event.preventDefault()
  if (!repeat) button.click()
}

/** Without a finger there is no swipe to the button behind a row. */
function deleteKeyEventHandler(row: HTMLElement, event: Event): void {
  const { key, repeat } = event as KeyboardEvent
  if (key === 'Delete' && !repeat) row.parentElement?.querySelector<HTMLElement>('.swipe-button')?.click()
}

async function dropdownEventHandler(button: HTMLElement): Promise<void> {
  const content = placeOf(button).querySelector<HTMLElement>('.js-dropdown-content')
  if (!content) return
  const opens = content.dataset.state === 'closed'
  button.ariaExpanded = String(opens)
  await animateDropdown(content, opens ? 'show' : 'hide')
  content.dataset.state = opens ? 'opened' : 'closed'
}
