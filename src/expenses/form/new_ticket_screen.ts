import { globalConfig } from '../../core/config/global'
import { ocr } from '../../core/receipt_reading'
import { modules } from '../../core/registry'
import { settingsRepository } from '../../core/settings'
import { expenseModel } from '../../core/state_models'
import { getExpenseTemplateData } from './template_data'

export { afterRender } from './after_render'
export { templateOf as template } from './fields_of_form'
export { beginForm as prepare } from './form_data'
export { drawn } from './redraw'

const { ticket, factura, dieta } = globalConfig.tickets.types

/** The form of a new expense in a category, or of an allowance. What was read from its receipt fills it. */
export async function load(categoryId: number | string) {
  // Its user may have chosen another one since, and come back.
  const { type_id = typeToStartWith(), ocr_category = categoryId } = expenseModel.getData()
  const isAllowance = await modules.allowanceRepository.getAllowanceById(ocr_category)
  const records = await getExpenseTemplateData('new', isAllowance ? dieta : type_id, ocr_category)
  return { records }
}

const typeToStartWith = (): number =>
  ocr.getData().type_id || (settingsRepository.getSettings('invoice_by_default') ? factura : ticket)
