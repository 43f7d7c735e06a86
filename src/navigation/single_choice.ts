import { log } from '../core/logging'
import { tick } from '../ui/check_mark'
import { placeOf } from './routes'

const handlers = new Map<string, (item: HTMLElement) => unknown>()

/** Handlers that a single-choice list calls by the name in its items' "data-additional-event" or "data-callback". */
export function addChoiceHandlers(added: Record<string, (item: HTMLElement) => unknown>): void {
  for (const [name, handler] of Object.entries(added)) handlers.set(name, handler)
}

/**
 * A tap on an item of a single-choice list: the items lie side by side, each with a check mark. A plain item
 * toggles; one with a handler is always chosen and tells its handler, also when it was chosen before.
 */
export function customCheckUniqueEventHandler(item: HTMLElement): void {
  const chosen = item.querySelector('.custom-check')
  if (!chosen || chosen.classList.contains('disabled')) return

  const handlerName = item.dataset.additionalEvent || item.dataset.callback
  const isChosen = Boolean(handlerName) || !chosen.classList.contains('checked')
  const list = item.parentElement?.querySelectorAll('.js-custom-check-unique') ?? []
  for (const other of list) tick(other, other === item && isChosen)
  item.parentElement?.classList.remove('error-rectangle')
  if (handlerName) callHandler(handlerName, item)
  if (item.dataset.enableButton) showWhetherAllAccepted(placeOf(item), item.dataset.enableButton)
}

const arrows: Record<string, number | undefined> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/** The arrow keys choose the item beside, as in every list of radio buttons. */
export function arrowKeyEventHandler(item: HTMLElement, event: Event): void {
  const step = arrows[(event as KeyboardEvent).key]
  if (!step) return
  event.preventDefault()
  const list = [...(item.parentElement?.querySelectorAll<HTMLElement>('[role="radio"]') ?? [])]
  const beside = list.at((list.indexOf(item) + step) % list.length)
  beside?.focus()
  beside?.click()
}

function callHandler(name: string, item: HTMLElement): void {
  const handler = handlers.get(name)
  if (handler) handler(item)
  else log(`No choice handler is named "${name}"`, 'customCheckUniqueEventHandler', 'warn')
}

/** The button looks enabled once every item that guards it is ticked; its own handler checks again. */
function showWhetherAllAccepted(place: HTMLElement, buttonClass: string): void {
  const isMissing = place.querySelector('[data-enable-button] .custom-check:not(.checked)') !== null
  for (const button of place.getElementsByClassName(buttonClass)) {
    button.classList.toggle('bg-c-4', isMissing)
    button.classList.toggle('bg-c-1', !isMissing)
  }
}
