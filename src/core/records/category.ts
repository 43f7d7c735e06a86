import { type CompanyFields, companyFieldsShape } from './field'
import { ids, listIfAny, number, part, type Shape } from './shape'

/** What an expense was for; a tree of two levels. */
export interface Category {
  id: number
  name: string
  icon: string
  parent?: number | null
  children?: Category[]
  /** "Expense", or "Allowance" for allowances, which share the screens. */
  entity?: string
  /** Only the first entry counts. */
  tariffs?: Tariff[]
  /** Only the first entry counts. */
  category_company_fields?: CompanyFields[]
  /** The kinds of expenses it fits. */
  entity_ids?: number[]
  /** Missing or empty = all. */
  paymentmethods_ids?: number[]
  /** An empty list = without taxes. */
  tax_model_ids?: number[]
  tax_ids?: number[]
  multicurrency?: boolean
  /** A picture is a must. */
  photo?: boolean
  business_category_id?: number
}

/** The most that is paid back a day; with `pay_max` 1 that amount is paid whatever was spent. */
export interface Tariff {
  id?: number
  name?: string
  pivot: { max_amount: number; pay_max: number }
}

export const tariffShape: Shape<Tariff> = {
  id: number,
  pivot: part<Tariff['pivot']>({ max_amount: number, pay_max: number }),
}

export const categoryShape: Shape<Category> = {
  id: number,
  parent: number,
  business_category_id: number,
  children: (value) => listIfAny(categoryShape)(value),
  tariffs: listIfAny(tariffShape),
  category_company_fields: listIfAny(companyFieldsShape),
  entity_ids: ids,
  paymentmethods_ids: ids,
  tax_model_ids: ids,
  tax_ids: ids,
}
