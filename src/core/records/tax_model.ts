import { list, number, type Shape, word } from './shape'

/** A country's tax system. */
export interface TaxModel {
  id: number
  name: string
  description?: string
  /** Two letters, in either case. */
  tax_country_id: string
  taxes: TaxRate[]
  created_at?: string
  updated_at?: string
  /** Only in a company's list. */
  pivot?: { active: boolean }
  deleted_at?: string | null
}

export interface TaxRate {
  id: number
  /** Percent. */
  rate: number
  name: string
  valid_from: string | null
  valid_to: string | null
  tax_model_id: number
  created_at?: string
  updated_at?: string
}

/** One rate of an expense with its base; either may be text when it comes from a form. */
export interface TaxLine {
  p: number | string
  b: number | string
}

/** A line of an expense's form. */
export interface FormTaxLine extends TaxLine {
  /** It is stored, but the tax model has no such rate any more. */
  isOutdated?: boolean
  /** Its base comes from the amount, not from the user. */
  isComputed?: boolean
}

/** What was read of the taxes on a receipt, each list in the receipt's order. */
export interface ReadTaxes {
  taxes?: (number | string | null)[] | null
  bases?: (number | string | null)[] | null
  country_code?: string
  currency?: string
}

export const taxModelShape: Shape<TaxModel> = {
  id: number,
  name: word,
  tax_country_id: word,
  taxes: list<TaxRate>({ id: number, rate: number, tax_model_id: number }),
}
