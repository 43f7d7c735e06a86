import { globalConfig } from '../core/config/global'
import { ocr } from '../core/receipt_reading'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { openForm } from './route_on_form'
import { findVehicleType, priceOf } from './vehicle_types'

type FormData = Awaited<ReturnType<typeof modules.expenseController.getExpenseTemplateData>>

/** The form of a mileage expense: a stored one, or a new one at the price of its user, or of a vehicle that was remembered. */
export const load = (shownId?: string | null, activeSlide?: number | string | null): Promise<FormData> =>
  modules.expenseController.inFormTurn(async () => {
    const id = shownId || 'new'
    ocr.resetData()
    expenseModel.resetData()
    const { getExpenseTemplateData } = modules.expenseController
    const isNew = id === 'new'
    const data = await getExpenseTemplateData(id, globalConfig.entities.KM_ID, isNew ? 0 : undefined)
    const unit_price = priceOf(findVehicleType(data.ticket.vehicle_type_id))
    const ticket = isNew && unit_price !== undefined ? { unit_price, ...data.ticket } : data.ticket
    return { ...data, ticket, active_slide: activeSlide ?? '' }
  })

export const drawn = (page: HTMLElement, data: FormData): void => modules.expenseController.drawn(page, data)

export async function afterRender(data: FormData): Promise<void> {
  const { startForm, evaluateWarnings } = modules.expenseController
  await startForm(openForm()!, data)
  void evaluateWarnings(true)
}
