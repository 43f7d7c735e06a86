import { openChoices } from '../navigation/choice_field'
import type { Tap } from '../navigation/routes'
import { getLocalizedString } from '../ui/localization'
import { fillDecimals, getDecimalsOrDefault } from '../ui/values/numbers'
import { computeAmount, inputOf } from './amount'
import { findVehicleType, getVehicleName, getVehicleTypes, offeredVehicleTypes, priceOf } from './vehicle_types'

/** Offers the vehicles for the field that was tapped. */
export function selectVehicleType({ element }: Tap): Promise<unknown> {
  const choices = offeredVehicleTypes(getVehicleTypes()).map((type) => ({ id: type.id, name: getVehicleName(type) }))
  return openChoices(element, choices, getLocalizedString('lang-no-vehicle-type'))
}

/** Each vehicle has its price. */
export function onVehicleTypeChange(field: HTMLElement): void {
  const { form, value } = field as HTMLInputElement
  const price = priceOf(findVehicleType(value))
  const input = form && inputOf(form, 'unit_price')
  if (!input || (!value && price === undefined)) return
  // Never cut: the amount is made with the whole price. Who drives the company's car may get nothing.
  input.value = price == null ? '' : fillDecimals(price, getDecimalsOrDefault(input.dataset.decimals), true)
  computeAmount(form)
}
