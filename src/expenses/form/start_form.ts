import './form.css'
import { expenseModel } from '../../core/state_models'
import { goOnWith, isBegun, noteAsStored } from '../../navigation/touched_fields'
import { markRefusedFields } from '../sending/refused_expenses'
import type { ExpenseFormData } from './form_data'
import { startInputs } from './redraw'

/** What every expense form needs once it stands. From then on it tells whether its user has changed a stored expense. */
export async function startForm(form: HTMLElement, data: ExpenseFormData): Promise<void> {
  if (data.hasEntries) goOnWith(expenseModel.getData('form'), form)
  expenseModel.setData(form, 'form')
  await startInputs(form, data)
  markRefusedFields(form, data.ticket)
  // On a slow phone the user begins before all is there: what has been entered by then is not what is stored.
  if (data.ticket._id && !isBegun(form)) noteAsStored(form)
}
