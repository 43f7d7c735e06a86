import './reports.css'
import * as reportRepository from './report_repository'

/** The way that a report of one's own has gone. */
export const load = async (id: string) => ({ ...(await reportRepository.getStoredReport(id)), entity: 'reports' })
