import { type Alert, alertShape } from './alert'
import { type Tariff, tariffShape } from './category'
import { type Expense, expenseShape } from './expense'
import type { ReportLimits } from './report_type'
import { _id, listIfAny, moment, number, part, record, type Shape } from './shape'
import { type Travel, travelShape } from './travel'

/** Expenses of one user, grouped for approval. Only the server makes and changes reports. */
export interface Report {
  /** The same value; expenses name it as `report_id`. */
  _id: string
  id: string
  name: string
  comments?: string | null
  user_id: number
  company_id: number
  department_id?: number | null
  cost_center_id?: number | null
  /** A status of the company. */
  status_id: number
  /** Missing or 0 = workflow 1. */
  workflow_id?: number | null
  /** "YYYY-MM-DD HH:mm:ss". */
  date_from?: string | null
  date_to?: string | null
  report_type_id?: number | null
  limits?: ReportLimits | null
  travel_id?: number | null
  travel?: Travel | null
  advance_payment_id?: number | null
  custom_fields?: Record<string, unknown>
  /** Fixed when the report was approved. */
  tariff?: { categories?: (Tariff & { id: number })[] } | null
  alerts?: Alert[]
  history?: ReportHistoryEntry[]
  created_at: string
  updated_at?: string
  /** Only when they were asked for. */
  expenses?: Expense[]
  user?: { email: string; name?: string }
  department?: { name: string }
  status?: { type_id: number; name: string }
}

export interface ReportHistoryEntry {
  transition: {
    phase: { status_id: number }
    status_id: number
    status?: { id: number; name: string; type_id: number }
  }
  comment?: string | null
  user?: { name: string; email: string }
  role?: { name: string }
  /** Who acted for the user. */
  delegatee?: { name: string; email: string } | null
  created_at: string
}

export const historyShape: Shape<ReportHistoryEntry> = {
  transition: part<ReportHistoryEntry['transition']>({
    status_id: number,
    phase: part({ status_id: number }),
    status: record({ id: number, type_id: number }),
  }),
  created_at: moment,
}

export const reportShape: Shape<Report> = {
  _id,
  user_id: number,
  company_id: number,
  department_id: number,
  cost_center_id: number,
  status_id: number,
  workflow_id: number,
  report_type_id: number,
  travel_id: number,
  advance_payment_id: number,
  date_from: moment,
  date_to: moment,
  created_at: moment,
  travel: record(travelShape),
  tariff: record({ categories: listIfAny(tariffShape) }),
  alerts: listIfAny(alertShape),
  history: listIfAny(historyShape),
  expenses: listIfAny(expenseShape),
  status: record({ type_id: number }),
}
