import { ocr } from '../../core/receipt_reading'
import { expenseModel } from '../../core/state_models'
import { readFromPicture } from '../form_values'
import type { OpenedForm } from './start_form'
import { getExpenseTemplateData } from './template_data'

export { afterRender } from './after_render'
export { templateOf as template } from './fields_of_form'

/** The form of a stored expense. After another picture was taken, its reading and what the user has entered stay. */
export async function load(
  id: string,
  activeSlide?: number | string | null,
  keepOcr?: boolean,
  keepState?: boolean,
): Promise<OpenedForm> {
  if (keepOcr !== true) ocr.resetData()
  if (keepState !== true) expenseModel.resetData()
  expenseModel.setData(true, 'first_render')
  const type = expenseModel.getData('type_id') ?? ((readFromPicture('type_id') as number) || undefined)
  const data = await getExpenseTemplateData(id, type, expenseModel.getData('ocr_category'))
  return { ...data, active_slide: activeSlide ?? '', hasEntries: keepState === true }
}
