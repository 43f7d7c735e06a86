import './form.css'
import { startInputs } from './redraw'
import { noteAsStored } from './stored_form'
import type { ExpenseFormData } from './template_data'

export interface OpenedForm extends ExpenseFormData {
  /** What its user has entered or photographed before is on it again, and not stored yet. */
  hasEntries?: boolean
}

/** What every expense form needs once it stands. From then on it tells whether its user has changed a stored expense. */
export async function startForm(form: HTMLElement, data: OpenedForm): Promise<void> {
  // On a slow phone the user begins before all is there: what has been entered by then is not what is stored.
  let hasBegun =
    data.hasEntries ||
    [...form.querySelectorAll<HTMLInputElement>('input, textarea')].some(
      ({ value, defaultValue }) => value !== defaultValue,
    )
  for (const event of ['focusin', 'click']) form.addEventListener(event, () => (hasBegun = true), { once: true })
  await startInputs(form, data)
  if (data.ticket._id && !hasBegun) noteAsStored(form)
}
