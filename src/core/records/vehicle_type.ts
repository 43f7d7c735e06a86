import { number, type Shape } from './shape'

export interface VehicleType {
  id: number
  code?: string
  name: string
  /** For each distance unit. */
  unit_price?: number | string | null
  active: boolean
  /** "App\Model\Country" = the whole country's; else the company's own. */
  beneficiary_type: string
}

export const vehicleTypeShape: Shape<VehicleType> = {
  id: number,
}
