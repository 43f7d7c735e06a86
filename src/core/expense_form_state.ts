import type { Alert } from './records/alert'
import type { CostCenter } from './records/cost_center'
import type { Department } from './records/department'
import type { Expense, ExpenseAttachment } from './records/expense'
import type { Report } from './records/report'
import type { FormTaxLine, TaxLine, TaxModel } from './records/tax_model'

/**
 * What is kept of the open form of an expense, until another begins. Inputs keep here what they hold, under their names:
 * this lists those that code asks for. What nobody has entered is missing, and null stands for what was taken away.
 */
export interface ExpenseFormState {
  /** As its user has left it, when they come back to it. */
  form?: HTMLElement
  /** The expense as it is stored; missing on the form of a new one. */
  current_expense_from_json?: Expense
  /** That of a new one: however often its form is saved, it stays one expense. */
  own_id?: string
  alerts?: Alert[] | null
  attachments?: ExpenseAttachment[]

  type_id?: number
  /** The category that the form shows, or of an allowance its id. */
  ocr_category?: number | string
  /** It has just been chosen, and the form does not go by it yet. */
  change_of_category?: boolean

  /** In the company's currency; an empty text once it has been emptied. */
  amount?: number | ''
  currency?: string
  rate?: string | null
  rate_amount?: string | null
  rate_datetime?: string | null
  rate_source?: string | null
  /** The currency of the receipt, once the form has taken it over. */
  read_currency?: string
  /** The picture whose amount counts no more: it was left without a rate where only the company's currency is allowed. */
  spent_picture?: string | null

  date?: string
  time?: string
  business_name?: string
  cif?: string
  country_code?: string
  /** The id of the chosen one. */
  payment_method?: string

  selected_report?: Report | null
  /** Those that can be chosen. */
  availableReports?: Report[]
  selected_cost_center?: Partial<CostCenter> | null
  selected_department?: Partial<Department> | null
  custom_fields?: Record<string, unknown>

  /** The user's choice. */
  taxModel?: TaxModel
  taxes?: FormTaxLine[]
  /** The last base of each rate that the form has had: it comes back with the rate. */
  taxesCache?: Record<string, TaxLine['b'] | undefined>
  taxesParsedFromOcr?: boolean
  taxesVisible?: boolean
}
