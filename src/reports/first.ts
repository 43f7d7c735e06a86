import { offer, register } from '../core/registry'
import * as reportStatuses from './report_status_repository'
import * as storedWorkflows from './workflows'

export const reportStatusRepository = offer(
  reportStatuses,
  'filterStatusesByType',
  'getPossibleReportStatuses',
  'getReportStatusesFromApi',
  'getReportStatusesFromFile',
  'hasUserReportStatusPermission',
)
export const workflows = offer(
  storedWorkflows,
  'findAdvancePaymentStatus',
  'findReportStatus',
  'getAdvancePaymentStatuses',
  'getAvailableActions',
  'storeAdvancePaymentStatuses',
)

// Home names the statuses of reports.
register('reportStatusRepository', reportStatusRepository)
register('workflows', workflows)
