import { ocr } from '../../core/receipt_reading'
import type { Expense } from '../../core/records/expense'
import { expenseModel } from '../../core/state_models'
import { currentPage } from '../../ui/page'
import { findExpense } from '../sending/expense_ids'
import { afterRender as startForm } from './after_render'
import type { ExpenseFormData } from './form_data'
import { getExpenseTemplateData } from './template_data'

export { templateOf as template } from './fields_of_form'
export { beginForm as prepare } from './form_data'
export { explainMissing as explain } from './missing_expense'
export { drawn } from './redraw'

/** The form of a stored expense. */
export async function load(id: string) {
  const { type_id, ocr_category, current_expense_from_json: before } = expenseModel.getData()
  const { local_path, type_id: read } = ocr.getData()
  // Its own picture has been read before: the user may have changed the type since.
  const isNewPicture = !before || before.ocr?.local_path !== local_path
  const readType = isNewPicture ? read : undefined
  const records = await getExpenseTemplateData(id, type_id ?? (readType || undefined), ocr_category)
  return { records }
}

const drawer = () => currentPage().querySelector('.expense-form .drawer')

/** The expense whose form makes way, and how far that was scrolled. */
let left: { id?: string; scrolled: number } | undefined

export function leave(next: string): void {
  const id = currentPage().querySelector<HTMLElement>('.js-expense-data-container')?.dataset.id
  left = next === 'detail' ? { id, scrolled: drawer()?.scrollTop ?? 0 } : undefined
}

/** A save draws the form anew, and its user stays where they were. */
export function afterRender(data: ExpenseFormData): Promise<void> {
  if (left?.id && findExpense(left.id, [data.ticket as Expense])) drawer()?.scrollTo({ top: left.scrolled })
  return startForm(data)
}
