import { appStatusManager } from '../ui/status_store'

export const template = () => 'report_comments'

/** The way that the report under review has gone, as it came with the report. */
export const load = () => ({ ...appStatusManager.getStatus('myTeamReports.report'), entity: 'reports' })
