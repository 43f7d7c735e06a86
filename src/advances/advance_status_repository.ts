import { apiPath } from '../core/config/global'
import type { ReportStatus } from '../core/records/report_status'
import type { Answer, Headers } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { storedRecord } from '../core/stored_record'

export const getAdvancePaymentStatusesFromApi = (headers?: Headers, params?: Record<string, unknown>) =>
  ask<Answer<ReportStatus[]>>(apiPath('advance_payment_status'), headers, params)

/** The statuses of the user's own company, not of a team's. */
export const filterStatusesByType = (typeIds: number[]): ReportStatus[] =>
  storedRecord<ReportStatus[]>('advance-payment-statuses', []).filter(({ type_id }) => typeIds.includes(type_id))

export const isStatusOfType = (typeId: number, statusId: unknown): boolean =>
  filterStatusesByType([typeId]).some(({ id }) => id === statusId)
