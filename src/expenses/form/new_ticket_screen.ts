import { globalConfig } from '../../core/config/global'
import { modules } from '../../core/registry'
import { settingsRepository } from '../../core/settings'
import { expenseModel } from '../../core/state_models'
import { readFromPicture } from '../form_values'
import { loadForm } from './form_turn'
import type { OpenedForm } from './start_form'
import { getExpenseTemplateData } from './template_data'

export { afterRender } from './after_render'
export { templateOf as template } from './fields_of_form'
export { drawn } from './redraw'
export { leaveForm as leave } from './start_form'

const { ticket, factura, dieta } = globalConfig.tickets.types

/** The form of a new expense in a category, or of an allowance. What was read from its receipt fills it. */
export const load = (categoryId: number | string, keepState?: boolean): Promise<OpenedForm> =>
  loadForm(async () => {
    if (keepState !== true) expenseModel.resetData()
    // Its user may have chosen another one since, and come back from the camera.
    const chosen = expenseModel.getData('ocr_category') ?? categoryId
    const isAllowance = await modules.allowanceRepository.getAllowanceById(chosen)
    const data = await getExpenseTemplateData('new', isAllowance ? dieta : typeToStartWith(), chosen)
    return { ...data, hasEntries: keepState === true }
  })

const typeToStartWith = (): number =>
  expenseModel.getData('type_id') ??
  ((readFromPicture('type_id') as number) || (settingsRepository.getSettings('invoice_by_default') ? factura : ticket))
