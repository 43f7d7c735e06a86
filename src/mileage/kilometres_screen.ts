import { cloneDeep, set } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { expenseForm } from '../navigation/expense_form'
import { getVehicleTypes, offeredVehicleTypes, priceOf } from './vehicle_types'

type FormData = ReturnType<typeof modules.expenseController.beginForm>

/** The form of a mileage expense: a stored one, or a new one. */
export async function load(shownId?: string | null) {
  const id = shownId || 'new'
  const { getExpenseTemplateData } = modules.expenseController
  const records = await getExpenseTemplateData(id, globalConfig.entities.KM_ID, id === 'new' ? 0 : undefined)
  return { records }
}

export function prepare(opening: Awaited<ReturnType<typeof load>>): FormData {
  const { form } = expenseModel.getData()
  const data = modules.expenseController.beginForm(opening)
  const ticket = data.hasEntries && form ? withEntries(data.ticket, form) : data.ticket
  return { ...data, ticket: opening.records.stored ? ticket : withPrice(ticket) }
}

/** These follow from one another: none of them keeps its value by itself. */
const related = [
  ...['usual_route_id', 'custom_fields.__trayecto', 'name', 'origin', 'destination', 'is_round_trip'],
  ...['distance', 'vehicle_type_id', 'unit_price', 'amount', 'comments'],
]

/** Who comes back to the form finds them as they have left them. */
function withEntries(ticket: FormData['ticket'], form: HTMLElement): FormData['ticket'] {
  const entered = cloneDeep(ticket)
  for (const name of related) {
    const field = form.querySelector<HTMLInputElement>(`[name="${name}"]`)
    if (field) set(entered, name, name === 'is_round_trip' ? field.value === 'true' : field.value)
  }
  return entered
}

export const explain = (failure: unknown): boolean => modules.expenseController.explainMissing(failure)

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
