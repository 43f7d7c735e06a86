import { modules } from '../../core/registry'
import { keepInState } from '../../core/state_models'
import type { EventRow } from '../../navigation/events'

/** What the user types is kept as soon as the field is left: a form that is drawn anew shows it. */
function keepTyped(field: HTMLElement): void {
  const input = field as HTMLInputElement
  const isText = input.type !== 'number' || input.name === 'rate'
  const value = isText ? input.value : modules.dynamicFieldsController.setInputNumberValue(input, input.value)
  keepInState(input, value)
}

export const typedFieldEvents: EventRow[] = [['[data-form="ticket_data"] .focusable', 'blur', keepTyped]]
