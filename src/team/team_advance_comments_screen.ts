import { appStatusManager } from '../ui/status_store'

export const template = () => 'report_comments'

/** The way that the advance under review has gone, as it came with the advance. */
export const load = () => ({
  ...appStatusManager.getStatus('myTeamAdvancePayments.advancePayment'),
  entity: 'advance_payments',
})
