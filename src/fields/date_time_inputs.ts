import { get } from 'lodash-es'
import { keptInState } from '../core/state_models'
import { initDatePicker, initTimePicker } from '../navigation/pickers'

/**
 * Puts calendars and clocks on the company's own fields of a form that has just been drawn. An empty one takes the present
 * day or time, but not where it is locked in a stored record.
 */
export async function loadDateTimePickers(container: Element | null | undefined, element: object): Promise<void> {
  const inputs = container?.querySelectorAll<HTMLInputElement>(
    '.js-datepicker-dynamic-fields[name], .js-timepicker-dynamic-fields[name]',
  )
  await Promise.all(
    [...(inputs ?? [])].map((input) => {
      const [kept, stored] = [keptInState(input), get(element, input.name)]
      // A field that leads this one has emptied it: what is stored doesn't come back.
      const isEmptied = kept === '' && Boolean(stored)
      const value = isEmptied ? '' : String(kept || stored || '')
      const emptyOnLoad = isEmptied || (input.disabled && Boolean(get(element, 'id')))
      if (input.classList.contains('js-timepicker-dynamic-fields')) return initTimePicker(input, value, { emptyOnLoad })
      return initDatePicker(input, value.slice(0, 10), { expenseTypeId: Number(input.dataset.entity), emptyOnLoad })
    }),
  )
}
