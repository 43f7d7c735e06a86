import { keepInState } from '../core/state_models'
import { type EventRow, tap } from '../navigation/events'
import { isTicked, tick } from '../ui/check_mark'
import { setInputNumberValue } from './number_input'

/** The company's own fields on every form. */
export const fieldEvents: EventRow[] = [
  ['.js-custom-checkbox-item', tap, customCheckboxItemHandler],
  ['.js-custom-radio-item', tap, customRadioItemHandler],
  ['.js-dynamic-fields-container :is(input, textarea)', 'blur', dynamicFieldInputBlurHandler],
  ['select[data-state]', 'change', selectorChangeHandler],
  ['.js-handle-numeric-field', 'change', (input) => normalized(input as HTMLInputElement)],
]

function customCheckboxItemHandler(row: HTMLElement): void {
  const isOn = !isTicked(row)
  tick(row, isOn)
  take(row.querySelector('.js-custom-checkbox-value'), String(isOn), 'DYNAMIC_FIELDS_CHECKBOX_ITEM_ERROR')
}

/** Chooses an option. A tap on the chosen one changes nothing: there is always one. */
function customRadioItemHandler(row: HTMLElement): void {
  const field = row.closest('.js-custom-radio-container')
  if (!field || isTicked(row)) return
  for (const other of field.querySelectorAll('.js-custom-radio-item')) tick(other, other === row)
  take(field.querySelector('.js-custom-radio-value'), row.dataset.value ?? '', 'DYNAMIC_FIELDS_RADIO_ITEM_ERROR')
}

/** The fields that depend on this one hear of it as of any other change. */
function take(input: HTMLInputElement | null, value: string, tag: string): void {
  if (!input) return
  input.value = value
  for (const type of ['input', 'change']) input.dispatchEvent(new Event(type, { bubbles: true }))
  keepInState(input, value, tag)
}

/** A number stays as the field shows it, also when the form is drawn anew. */
function dynamicFieldInputBlurHandler(field: HTMLElement): void {
  const input = field as HTMLInputElement
  if (input.type === 'number') normalized(input)
  keepInState(input, input.value, 'DYNAMIC_FIELDS_INPUT_BLUR_ERROR')
}

const normalized = (input: HTMLInputElement): number => setInputNumberValue(input, input.value)

function selectorChangeHandler(select: HTMLElement): void {
  keepInState(select, (select as HTMLSelectElement).value, 'DYNAMIC_FIELDS_SELECTOR_ERROR')
}
