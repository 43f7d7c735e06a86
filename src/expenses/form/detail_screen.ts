import { ocr } from '../../core/receipt_reading'
import type { Expense } from '../../core/records/expense'
import { expenseModel } from '../../core/state_models'
import { currentPage } from '../../ui/page'
import { readFromPicture } from '../form_values'
import { currentId } from '../unsent_expenses'
import { afterRender as startForm } from './after_render'
import { loadForm } from './form_turn'
import { leaveForm, type OpenedForm } from './start_form'
import { getExpenseTemplateData } from './template_data'

export { templateOf as template } from './fields_of_form'
export { drawn } from './redraw'

/** The form of a stored expense. After another picture was taken, its reading and what the user has entered stay. */
export const load = (
  id: string,
  activeSlide?: number | string | null,
  keepOcr?: boolean,
  keepState?: boolean,
): Promise<OpenedForm> =>
  loadForm(async () => {
    if (keepOcr !== true) ocr.resetData()
    if (keepState !== true) expenseModel.resetData()
    expenseModel.setData(true, 'first_render')
    const type = expenseModel.getData('type_id') ?? ((readFromPicture('type_id') as number) || undefined)
    const data = await getExpenseTemplateData(id, type, expenseModel.getData('ocr_category'))
    return { ...data, active_slide: activeSlide ?? '', hasEntries: keepState === true }
  })

const drawer = () => currentPage().querySelector('.expense-form .drawer')

/** The expense whose form makes way, and how far that was scrolled. */
let left: { id?: string; scrolled: number } | undefined

export function leave(next: string): void {
  leaveForm(next)
  const id = currentPage().querySelector<HTMLElement>('.js-expense-data-container')?.dataset.id
  left = next === 'detail' ? { id, scrolled: drawer()?.scrollTop ?? 0 } : undefined
}

/** A save draws the form anew, and its user stays where they were. */
export function afterRender(data: OpenedForm): Promise<void> {
  if (left?.id && currentId(left.id, [data.ticket as Expense]) === data.ticket._id)
    drawer()?.scrollTo({ top: left.scrolled })
  return startForm(data)
}
