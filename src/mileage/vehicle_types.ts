import { apiPath } from '../core/config/global'
import { companyHeader, getCurrentUser } from '../core/current_user'
import { logError } from '../core/logging'
import type { VehicleType } from '../core/records/vehicle_type'
import { dataOf } from '../core/requests/answers'
import type { Answer } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'

const key = 'vehicle_types'

/** Replaces the stored types; a failure leaves the old ones in use. */
export async function downloadVehicleTypes(): Promise<boolean> {
  try {
    const answer = await ask<Answer<VehicleType[]>>(apiPath('vehicle_types'), companyHeader(), { paginate: false })
    saveJSONInLocalStorage(dataOf(answer), key)
    return true
  } catch (error) {
    logError(error, 'DOWNLOADING_VEHICLE_TYPES_ERROR')
    return false
  }
}

export const getVehicleTypes = (): VehicleType[] => getJSONFromLocalStorage<VehicleType[]>(key, [])

export const findVehicleType = (id: unknown): VehicleType | undefined =>
  getVehicleTypes().find((type) => String(type.id) === String(id))

const isOfCountry = ({ beneficiary_type }: VehicleType) => beneficiary_type === 'App\\Model\\Country'

/** A company that has types of its own, in use or not, offers none of its country's. */
export function offeredVehicleTypes(types: VehicleType[]): VehicleType[] {
  const hasOwn = !types.every(isOfCountry)
  return types.filter((type) => type.active && !(hasOwn && isOfCountry(type)))
}

export const getVehicleName = ({ code, name }: VehicleType): string => [code, name].filter(Boolean).join(' - ')

/** What a distance unit costs with a vehicle; without a price of its own, what the user is paid for any. */
export function priceOf(vehicle?: VehicleType): number | string | undefined {
  const price = vehicle?.unit_price
  const isNumber = price != null && price !== '' && !Number.isNaN(Number(price))
  return isNumber ? price : getCurrentUser()?.distance_unit_price
}
