import { globalConfig } from '../core/config/global'
import { getCurrentUser } from '../core/current_user'
import { ocr } from '../core/receipt_reading'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { openForm } from './route_on_form'

type FormData = Awaited<ReturnType<typeof modules.expenseController.getExpenseTemplateData>>

/** The form of a mileage expense: a stored one, or a new one at the price that its user is paid. */
export async function load(shownId?: string | null, activeSlide?: number | string | null): Promise<FormData> {
  const id = shownId || 'new'
  ocr.resetData()
  expenseModel.resetData()
  const { getExpenseTemplateData } = modules.expenseController
  const isNew = id === 'new'
  const data = await getExpenseTemplateData(id, globalConfig.entities.KM_ID, isNew ? 0 : undefined)
  const unit_price = getCurrentUser()?.distance_unit_price
  const ticket = isNew && unit_price !== undefined ? { unit_price, ...data.ticket } : data.ticket
  return { ...data, ticket, active_slide: activeSlide ?? '' }
}

export async function afterRender(data: FormData): Promise<void> {
  const { startForm, evaluateWarnings } = modules.expenseController
  await startForm(openForm()!, data)
  void evaluateWarnings(true)
}
