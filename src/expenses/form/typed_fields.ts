import { modules } from '../../core/registry'
import { keepInState } from '../../core/state_models'
import { type EventRow, tap } from '../../navigation/events'
import { closeFocused, noteKey, openFocused } from './focused_input'

/** What the user types is kept: a form that is drawn anew shows it. A number gets its limits and decimals first. */
function keepTyped(field: HTMLElement): void {
  const input = field as HTMLInputElement
  const isNumber = input.type === 'number' && input.name !== 'rate'
  if (isNumber) modules.dynamicFieldsController.setInputNumberValue(input, input.value)
  const value = isNumber ? Number(input.value) : input.value
  keepInState(input, value, 'FOCUSABLE_INPUT_EVENT_HANDLER_ERROR_DATA_STATE')
}

const ofForm = '[data-form="ticket_data"]'
/** The line of an advance has the same amount. */
const ofLine = '[data-form="advance_payment_line_data"]'

/**
 * Not late: a field that is left must hold its value before the tap that left it saves the form. The company's own fields
 * see to themselves.
 */
export const typedFieldEvents: EventRow[] = [
  [`:is(${ofForm}, ${ofLine}) .focusable:not([data-relationship-key])`, 'change', keepTyped],
  [ofForm, 'keydown pointerdown', noteKey],
  [`${ofForm} .focusable`, 'focus', openFocused],
  ['#focused_input_container :is(input, textarea)', 'blur', closeFocused],
  // Every tap leaves the field: there is no more to do.
  ['#focused_input_container button', tap, () => undefined],
]
