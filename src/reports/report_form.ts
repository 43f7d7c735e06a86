import { merge } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import { getCurrentUserActiveCompany } from '../core/current_user'
import { features } from '../core/features'
import { fieldPermission } from '../core/field_permissions'
import type { AdvancePayment } from '../core/records/advance_payment'
import type { CostCenter } from '../core/records/cost_center'
import type { Department } from '../core/records/department'
import type { Entity } from '../core/records/entity'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import type { Travel } from '../core/records/travel'
import { modules } from '../core/registry'
import { settingsRepository } from '../core/settings'
import { canReachServer } from '../navigation/feedback'
import { hideContextMenuAndShowPageInPage, isPageInPageShowing, pageInPage, pipController } from '../navigation/panels'
import { watchVisit } from '../navigation/visits'
import { getLocalizedString } from '../ui/localization'
import { part } from '../ui/page'
import { appStatusManager } from '../ui/status_store'
import { loadPartialTemplate } from '../ui/templates'
import { departmentOfExpense } from './report_choice'
import * as reportRepository from './report_repository'
import * as reportTypesRepository from './report_types_repository'

const { REPORT_ID } = globalConfig.entities

interface ReportFormData {
  title: string
  report: Partial<Report>
  entity: Entity
  selected_department?: Partial<Department>
  selected_cost_center?: Partial<CostCenter>
  travel?: Travel
  selected_advance_payment?: AdvancePayment
  /** Where the user goes with a new report. */
  goto?: 'reports' | 'addExpenseToReport'
}

/** A sheet with a new report, on the screen that lists them. */
export async function newReport(): Promise<void> {
  if (!canReachServer()) return
  const isDrawn = await drawForm('edit_report', part('.page-in-page'), { report: withPresets(), goto: 'reports' })
  if (isDrawn) await pageInPage('show')
}

/** A new report for the expense on the form, in the sheet's second pane beside the reports that it could join. */
export async function newReportForExpense(): Promise<void> {
  if (!canReachServer()) return
  const pane = part('.page-in-page .js-right-container')
  // Who has gone back to look at the reports finds what they have typed.
  if (pane.querySelector('[data-form="report_data"]')) return pipController.showRight()
  const report = withPresets()
  // Where statuses have permissions of their own, the expense may join no report of another group.
  if (features.newPermissionsChecks()) report.department_id = departmentOfExpense() ?? report.department_id
  if (await drawForm('report_data', pane, { report, goto: 'addExpenseToReport' })) await pipController.showRight()
}

/** What was typed stays when the sheet closes, as long as the report is on the screen. */
export async function editReport({ dataset: { id = '' } }: HTMLElement): Promise<void> {
  if (!canReachServer()) return
  const sheet = part('.page-in-page')
  const isReady =
    sheet.querySelector(`[data-form="report_data"][data-id="${CSS.escape(id)}"]`) ||
    (await drawForm('edit_report', sheet, { report: reportRepository.getReportById(id) }))
  if (isReady) await hideContextMenuAndShowPageInPage('EDITING_REPORTS_ERROR')
}

/** The next editing starts from what is stored. Whoever is at it keeps what they have typed. */
export function forgetEditing(): void {
  if (!isPageInPageShowing()) part('.page-in-page').querySelector('[data-form="report_data"]')?.remove()
}

/** What a new report starts with: the user's own place in the company, and above it what the last one had. */
function withPresets(): Partial<Report> {
  const { userController, userRepository } = modules
  const report: Partial<Report> = {
    department_id: userController.getDefaultUserDepartmentId(),
    cost_center_id: getCurrentUserActiveCompany()?.pivot?.cost_center_id,
  }
  appStatusManager.setStatus([], 'report_expenses')
  return merge(report, userRepository.getEntityDataPreferencesForUser(REPORT_ID, userController.getCurrentUserId()))
}

/** False when the user has gone elsewhere meanwhile: the sheet belongs to another screen then. */
async function drawForm(
  template: string,
  container: HTMLElement,
  { report: edited, goto }: Pick<ReportFormData, 'goto'> & { report: Partial<Report> | Promise<Partial<Report>> },
): Promise<boolean> {
  const isWanted = watchVisit()
  const { getRecordFormData, startRecordForm } = modules.dynamicFieldsController
  const [form, travels, advances] = await Promise.all([
    getRecordFormData(REPORT_ID, await edited),
    modules.travelRepository.getTravelsFromFile(),
    modules.advancePaymentsRepository.getAdvancePaymentsFromFile(),
  ])
  if (!isWanted()) return false
  const { record: report } = form
  const travel = report.travel ?? travels.find(({ id }) => id === Number(report.travel_id))
  const title = getLocalizedString(report._id ? 'lang-edit-report' : 'lang-report')
  const selected_advance_payment = advances.find(({ id }) => id === Number(report.advance_payment_id))
  const data: ReportFormData = { ...form, title, report, travel, selected_advance_payment, goto }
  loadPartialTemplate(template, container, data)
  await startRecordForm(container.querySelector<HTMLElement>('[data-form="report_data"]')!, form, true)
  return isWanted()
}

/** The type of a report is settled once it has expenses; companies can also leave it to the travel. */
export function reportTypeField({ report, entity }: ReportFormData) {
  const { permissions } = entity.fields.report_type_id ?? {}
  const expenses: Expense[] = appStatusManager.getStatus('report_expenses', [])
  const isTravels =
    settingsRepository.getSettings('report_with_travel_disable_report_type_field', false) &&
    Boolean(report.travel_id && report.report_type_id)
  return {
    id: report.report_type_id || '',
    text: reportTypesRepository.findReportTypeById(report.report_type_id)?.name,
    isMandatory: fieldPermission(permissions, 'mandatory'),
    isLocked: expenses.length > 0 || isTravels || !fieldPermission(permissions, 'edit'),
  }
}
