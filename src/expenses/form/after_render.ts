import './form.css'
import { modules } from '../../core/registry'
import { drawer_modal } from '../../ui/drawer_modal'
import { currentPage } from '../../ui/page'
import { evaluateWarnings } from '../amount_warning'
import { showFirstCurrency } from '../first_currency'
import { initializeExpenseTypeSlider, startInputs } from './redraw'
import { noteAsStored } from './stored_form'
import type { ExpenseFormData } from './template_data'

export interface OpenedForm extends ExpenseFormData {
  /** What its user has entered or photographed before is on it again, and not stored yet. */
  hasEntries?: boolean
}

/** What a form needs once it stands: calendars, the way between receipt and invoice, its currency. */
export async function afterRender(data: OpenedForm): Promise<void> {
  const form = currentPage().querySelector<HTMLElement>('[data-form="ticket_data"]')!
  // On a slow phone the user begins before all is there: what has been entered by then is not what is stored.
  let hasBegun =
    data.hasEntries ||
    [...form.querySelectorAll<HTMLInputElement>('input, textarea')].some(
      ({ value, defaultValue }) => value !== defaultValue,
    )
  for (const event of ['focusin', 'click']) form.addEventListener(event, () => (hasBegun = true), { once: true })
  startDrawer(form)
  void modules.expensePicController.handleImages()
  await Promise.all([initializeExpenseTypeSlider(), startInputs(form, data)])
  if (data.ticket._id && !hasBegun) noteAsStored(form)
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
