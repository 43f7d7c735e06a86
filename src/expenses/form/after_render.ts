import { modules } from '../../core/registry'
import { expenseForm } from '../../navigation/expense_form'
import { drawer_modal } from '../../ui/drawer_modal'
import { evaluateWarnings } from '../currency/amount_warning'
import { showFirstCurrency } from '../currency/first_currency'
import type { ExpenseFormData } from './form_data'
import { initializeExpenseTypeSlider } from './redraw'
import { startForm } from './start_form'

/** What the form of a receipt needs once it stands: its picture, the way between receipt and invoice, its currency. */
export async function afterRender(data: ExpenseFormData): Promise<void> {
  const form = expenseForm()!
  startDrawer(form)
  void modules.expensePicController.handleImages()
  await Promise.all([initializeExpenseTypeSlider(), startForm(form, data)])
  // Once the date is there, which the rate depends on.
  void showFirstCurrency(data)
  void evaluateWarnings(!data.noEditableExpense)
}

/** The fields lie over the picture, and can make way for it. */
function startDrawer(form: HTMLElement): void {
  if (!form.querySelector('.expense-picture img')) return
  drawer_modal.initialize({
    drawer: form.querySelector<HTMLElement>('.drawer'),
    dragger: form.querySelector<HTMLElement>('.drawer-dragger'),
    options: { disable_mask: true, disable_slide: true },
    opened: true,
  })
}
