import { globalConfig } from '../core/config/global'
import { ocr } from '../core/receipt_reading'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { expenseForm } from '../navigation/expense_form'
import { getVehicleTypes, offeredVehicleTypes, priceOf } from './vehicle_types'

type FormData = Awaited<ReturnType<typeof modules.expenseController.getExpenseTemplateData>>

/** The form of a mileage expense: a stored one, or a new one. */
export const load = (shownId?: string | null, activeSlide?: number | string | null): Promise<FormData> =>
  modules.expenseController.loadForm(async () => {
    const id = shownId || 'new'
    ocr.resetData()
    expenseModel.resetData()
    const { getExpenseTemplateData } = modules.expenseController
    const isNew = id === 'new'
    const data = await getExpenseTemplateData(id, globalConfig.entities.KM_ID, isNew ? 0 : undefined)
    return { ...data, ticket: isNew ? withPrice(data.ticket) : data.ticket, active_slide: activeSlide ?? '' }
  })

export const drawn = (page: HTMLElement, data: FormData): void => modules.expenseController.drawn(page, data)

/** The price is that of the user, or of the vehicle that was remembered, as long as the company still offers it. */
function withPrice(ticket: FormData['ticket']): FormData['ticket'] {
  const vehicle = offeredVehicleTypes(getVehicleTypes()).find(({ id }) => id === Number(ticket.vehicle_type_id))
  const unit_price = priceOf(vehicle)
  return { ...(unit_price !== undefined && { unit_price }), ...ticket, vehicle_type_id: vehicle?.id }
}

export async function afterRender(data: FormData): Promise<void> {
  const { startForm, evaluateWarnings } = modules.expenseController
  await startForm(expenseForm()!, data)
  void evaluateWarnings(true)
}
