import { historyShape, type Report, type ReportHistoryEntry, reportShape } from './report'
import { _id, listIfAny, moment, number, type Shape } from './shape'

/** Money handed to an employee before the expenses are made. */
export interface AdvancePayment {
  _id: string
  /** Reports name it by this one. */
  id: number
  name: string
  date_from?: string | null
  date_to?: string | null
  status_id: number
  workflow_id?: number | null
  user_id: number
  company_id: number
  department_id?: number | null
  cost_center_id?: number | null
  comments?: string | null
  custom_fields?: Record<string, unknown>
  history?: ReportHistoryEntry[]
  created_at: string
  /** Only when they were asked for. */
  reports?: Report[]
  lines?: AdvancePaymentLine[]
  user?: { email: string; name?: string }
  department?: { name: string }
}

export interface AdvancePaymentLine {
  _id: string
  id: number
  /** The `_id` of the advance. */
  advance_payment_id: string
  name: string
  date: string
  /** In the company's currency. */
  amount: number
  currency?: string | null
  rate_amount?: string | null
  rate?: string | null
  rate_datetime?: string | null
  rate_source?: string | null
  payment_method?: string | null
  payment_method_id?: number
  comments?: string | null
  custom_fields?: Record<string, unknown>
  user_id: number
  company_id: number
  department_id?: number | null
  created_at: string
}

export const advancePaymentLineShape: Shape<AdvancePaymentLine> = {
  _id,
  id: number,
  amount: number,
  payment_method_id: number,
  user_id: number,
  company_id: number,
  department_id: number,
  date: moment,
  created_at: moment,
}

export const advancePaymentShape: Shape<AdvancePayment> = {
  _id,
  id: number,
  status_id: number,
  workflow_id: number,
  user_id: number,
  company_id: number,
  department_id: number,
  cost_center_id: number,
  created_at: moment,
  history: listIfAny(historyShape),
  reports: listIfAny(reportShape),
  lines: listIfAny(advancePaymentLineShape),
}
