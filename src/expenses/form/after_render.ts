import './form.css'
import { currentPage } from '../../ui/page'
import { evaluateWarnings } from '../amount_warning'
import { showFirstCurrency } from '../first_currency'
import { initializeExpenseTypeSlider, startInputs } from './redraw'
import { noteAsStored } from './stored_form'
import type { ExpenseFormData } from './template_data'

/** What a form needs once it stands: calendars, the way between receipt and invoice, its currency. */
export async function afterRender(data: ExpenseFormData): Promise<void> {
  const form = currentPage().querySelector<HTMLElement>('[data-form="ticket_data"]')!
  await Promise.all([initializeExpenseTypeSlider(), startInputs(form, data)])
  if (data.ticket._id) noteAsStored(form)
  // Once the date is there, which the rate depends on. On a slow line the user begins meanwhile.
  void showFirstCurrency(data)
  void evaluateWarnings(!data.noEditableExpense)
}
