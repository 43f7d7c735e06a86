import { ocr } from '../../core/receipt_reading'
import type { Expense } from '../../core/records/expense'
import { expenseModel } from '../../core/state_models'
import { currentPage } from '../../ui/page'
import { readFromPicture } from '../form_values'
import { findExpense } from '../unsent_expenses'
import { afterRender as startForm } from './after_render'
import type { ExpenseFormData } from './form_data'
import { leaveForm } from './start_form'
import { getExpenseTemplateData } from './template_data'

export { templateOf as template } from './fields_of_form'
export { beginForm as prepare } from './form_data'
export { drawn } from './redraw'

/** The form of a stored expense. After another picture was taken, its reading and what the user has entered stay. */
export async function load(id: string, activeSlide?: number | string | null, keepOcr?: boolean, keepState?: boolean) {
  // The history adds the form's month to its arguments when it draws it anew.
  const keeps = { keepOcr: keepOcr === true, keepState: keepState === true }
  // What is being read would lead its user to its own form.
  if (!keeps.keepOcr) ocr.giveUpReading()
  const { type_id, ocr_category } = keeps.keepState ? expenseModel.getData() : {}
  const read = keeps.keepOcr && (readFromPicture('type_id') as number)
  const records = await getExpenseTemplateData(id, type_id ?? (read || undefined), ocr_category)
  return { records, ...keeps, active_slide: activeSlide ?? '' }
}

const drawer = () => currentPage().querySelector('.expense-form .drawer')

/** The expense whose form makes way, and how far that was scrolled. */
let left: { id?: string; scrolled: number } | undefined

export function leave(next: string): void {
  leaveForm(next)
  const id = currentPage().querySelector<HTMLElement>('.js-expense-data-container')?.dataset.id
  left = next === 'detail' ? { id, scrolled: drawer()?.scrollTop ?? 0 } : undefined
}

/** A save draws the form anew, and its user stays where they were. */
export function afterRender(data: ExpenseFormData): Promise<void> {
  if (left?.id && findExpense(left.id, [data.ticket as Expense])) drawer()?.scrollTo({ top: left.scrolled })
  return startForm(data)
}
