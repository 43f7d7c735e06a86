import { get } from 'lodash-es'
import { keptInState } from '../core/state_models'
import { initDatePicker, initTimePicker } from '../navigation/pickers'

/** Puts calendars and clocks on the company's own fields of a form that has just been drawn. */
export async function loadDateTimePickers(container: Element | null | undefined, element: object): Promise<void> {
  const inputs = container?.querySelectorAll<HTMLInputElement>(
    '.js-datepicker-dynamic-fields[name], .js-timepicker-dynamic-fields[name]',
  )
  await Promise.all(
    [...(inputs ?? [])].map((input) => {
      const value = String(keptInState(input) || get(element, input.name) || '')
      if (input.classList.contains('js-timepicker-dynamic-fields')) return initTimePicker(input, value)
      return initDatePicker(input, value.slice(0, 10), { expenseTypeId: Number(input.dataset.entity) })
    }),
  )
}
