import { type CompanyFields, companyFieldsShape } from './field'
import { ids, listIfAny, number, part, type Shape } from './shape'

/** An amount a day that the company has fixed. It shares ids with categories: expenses name it as `category_id`. */
export interface Allowance {
  id: number
  name: string
  icon: string
  entity: 'Allowance'
  /** A picture is a must. */
  photo: boolean
  liquidable: boolean
  tariffs?: AllowanceTariff[]
  /** Only the first entry counts. */
  category_company_fields?: CompanyFields[]
  paymentmethods_ids?: number[]
}

export interface AllowanceTariff {
  id: number
  name?: string
  /** For users without a tariff of their own. */
  default: boolean
  pivot: { amount: number }
}

export const allowanceShape: Shape<Allowance> = {
  id: number,
  tariffs: listIfAny<AllowanceTariff>({ id: number, pivot: part<AllowanceTariff['pivot']>({ amount: number }) }),
  category_company_fields: listIfAny(companyFieldsShape),
  paymentmethods_ids: ids,
}
