import type { Report, ReportHistoryEntry } from './report'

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
