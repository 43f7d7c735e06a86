import { apiPath } from '../core/config/global'
import type { ReportStatus } from '../core/records/report_status'
import type { Answer, Headers } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { storedRecord } from '../core/stored_record'

/** What the ids in a status's `type_id` stand for. */
const statusTypes = [
  { id: 0, langKey: 'lang-open', color: 'color-1', bgColor: 'bg-c-1' },
  { id: 1, langKey: 'lang-in-review', color: 'color-2', bgColor: 'bg-c-2' },
  { id: 2, langKey: 'lang-rejected', color: 'color-3', bgColor: 'bg-c-3' },
  { id: 3, langKey: 'lang-approved', color: 'color-0', bgColor: 'bg-c-0' },
]

export const getStatusTypes = () => statusTypes

export const getAdvancePaymentStatusesFromApi = (headers?: Headers, params?: Record<string, unknown>) =>
  ask<Answer<ReportStatus[]>>(apiPath('advance_payment_status'), headers, params)

/** The statuses of the user's own company, not of a team's. */
export const filterStatusesByType = (typeIds: number[]): ReportStatus[] =>
  storedRecord<ReportStatus[]>('advance-payment-statuses', []).filter(({ type_id }) => typeIds.includes(type_id))

export const isStatusOfType = (typeId: number, statusId: unknown): boolean =>
  filterStatusesByType([typeId]).some(({ id }) => id === statusId)
