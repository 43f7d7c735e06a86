import './reports.css'
import { companyHeader } from '../core/current_user'
import { features } from '../core/features'
import type { Report } from '../core/records/report'
import { OPEN } from '../core/records/report_status'
import type { ReportAction } from '../core/records/workflow'
import { modules } from '../core/registry'
import { currentPage } from '../ui/page'
import {
  completeReportDetail,
  getReportDetailData,
  loadReportContextMenu,
  type ReportDetailData,
  showActions,
} from './report_detail'
import { forgetEditing } from './report_form'
import * as reportRepository from './report_repository'
import { canDeleteReport } from './report_rows'
import * as reportStatusRepository from './report_status_repository'
import * as workflows from './workflows'

export { place } from './report_detail'

/** One of the user's own reports, as it is known on the phone. */
export async function load(id: string): Promise<ReportDetailData> {
  const [report, expenses, context] = await Promise.all([
    reportRepository.getStoredReport(id),
    modules.expenseRepository.getExpensesByReportId(id),
    modules.expenseController.listContext(),
  ])
  return getReportDetailData(report, expenses, context)
}

export async function afterRender(data: ReportDetailData): Promise<void> {
  const { report } = data
  completeReportDetail(data)
  forgetEditing()
  loadReportContextMenu(report._id, {
    edit: reportStatusRepository.isStatusOfType(OPEN, report.status_id),
    summary: features.hasFeature(features.FEATURE_THRESHOLD),
    pdf: true,
    remove: canDeleteReport(report),
  })
  // Nobody waits for the server to look at a report.
  if (features.hasFeature(features.FEATURE_REPORT_STATUS)) void findActions(report)
}

async function findActions(report: Report): Promise<void> {
  const box = currentPage().querySelector('.report-status')
  const actions = await actionsOf(report)
  if (box?.isConnected) showActions(report, actions)
}

/** The server knows who has signed already; without it, the phone's workflows say what the user may do. */
async function actionsOf({ _id, company_id, department_id, workflow_id, status_id }: Report): Promise<ReportAction[]> {
  const headers = { ...companyHeader(company_id), department: department_id ?? undefined }
  const { data } = await reportRepository.getReportActionsFromApi(_id, headers)
  if (data) return data
  const role = modules.userController.getCurrentUserRoleId(company_id, department_id)
  return workflows.getAvailableActions(workflow_id, status_id, modules.userController.getCurrentUserId(), role)
}
