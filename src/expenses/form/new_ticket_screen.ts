import { globalConfig } from '../../core/config/global'
import { modules } from '../../core/registry'
import { settingsRepository } from '../../core/settings'
import { expenseModel } from '../../core/state_models'
import { readFromPicture } from '../form_values'
import { loadForm } from './form_turn'
import { type ExpenseFormData, getExpenseTemplateData } from './template_data'

export { afterRender } from './after_render'
export { templateOf as template } from './fields_of_form'
export { drawn } from './redraw'

const { ticket, factura, dieta } = globalConfig.tickets.types

/** The form of a new expense in a category, or of an allowance. What was read from its receipt fills it. */
export const load = (categoryId: number | string, keepState?: boolean): Promise<ExpenseFormData> =>
  loadForm(async () => {
    if (keepState !== true) expenseModel.resetData()
    // Its user may have chosen another one since, and come back from the camera.
    const chosen = expenseModel.getData('ocr_category') ?? categoryId
    const isAllowance = await modules.allowanceRepository.getAllowanceById(chosen)
    return getExpenseTemplateData('new', isAllowance ? dieta : typeToStartWith(), chosen)
  })

const typeToStartWith = (): number =>
  expenseModel.getData('type_id') ??
  ((readFromPicture('type_id') as number) || (settingsRepository.getSettings('invoice_by_default') ? factura : ticket))
