import { expenseForm } from '../navigation/expense_form'
import './report_choice.css'
import { features } from '../core/features'
import { logError } from '../core/logging'
import type { Report } from '../core/records/report'
import type { ReportType } from '../core/records/report_type'
import { controller, modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { choose } from '../navigation/choice_field'
import { adviseSynchronization } from '../navigation/feedback'
import { closeTopmostContainer, pageInPage } from '../navigation/panels'
import type { Tap } from '../navigation/routes'
import { part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import * as reportRepository from './report_repository'
import * as reportStatusRepository from './report_status_repository'
import * as reportTypesRepository from './report_types_repository'

interface ReportChoice {
  report: Report
  type: ReportType | null
  isChosen: boolean
  isSelectable: boolean
}

const inputOf = (form: HTMLElement | null, name: string) =>
  form?.querySelector<HTMLInputElement>(`input[name="${name}"]`)

/** The group that approves the expense on the form. */
export const departmentOfExpense = (): number | undefined =>
  Number.parseInt(inputOf(expenseForm(), 'department_id')?.value ?? '', 10) || undefined

/** Offers the reports that the expense on the form may join; those that don't take it are faded. */
export async function selectReport({ element }: Tap): Promise<void> {
  try {
    const form = expenseForm()
    const departmentId = departmentOfExpense()
    const reports = (await reportRepository.getReportsFromFile()).filter(changeableTest(departmentId))
    // The user may have left the form meanwhile.
    if (!element.isConnected) return
    expenseModel.setData(reports, 'availableReports')
    const current = inputOf(form, 'report_id')?.value
    const choices: ReportChoice[] = reports.map((report) => ({
      report,
      type: reportTypesRepository.findReportTypeById(report.report_type_id),
      isChosen: report._id === current,
      isSelectable: takesExpense(report, departmentId),
    }))
    loadPartialTemplate('add_ticket_to_report', part('.page-in-page'), {
      choices,
      mayCreate: reportRepository.mayFillReports(),
    })
    await pageInPage('show')
  } catch (error) {
    logError(error, 'SELECT_REPORT_ERROR')
    adviseSynchronization()
  }
}

/** Tells in which reports the user may still change something. */
function changeableTest(departmentId?: number): (report: Report) => boolean {
  const possible = reportStatusRepository.getPossibleReportStatuses()
  if (!features.newPermissionsChecks() || !departmentId) return ({ status_id }) => possible.includes(status_id)
  const ofUser = reportStatusRepository.getSpecificUserPossibleReportStatuses()
  const byRole = reportStatusRepository.getPossibleReportStatusesByRole()
  return ({ status_id, company_id, department_id }) => {
    const role = modules.userController.getCurrentUserRoleId(company_id, department_id)
    return ofUser.includes(status_id) || Boolean(role && byRole[role]?.includes(status_id))
  }
}

/** A group that isn't one of the user's own binds nobody. */
function takesExpense({ department_id, limits }: Report, departmentId?: number): boolean {
  const isOwn = modules.userController.getCurrentUserDepartments().some(({ id }) => id === departmentId)
  if (features.newPermissionsChecks() && isOwn && department_id !== departmentId) return false
  return !limits || modules.expenseController.isValidExpenseByReportLimits(limits)
}

/** The report that was tapped in the list. */
export async function addTicketToReportEventHandler({ dataset }: HTMLElement): Promise<void> {
  const reports = expenseModel.getData('availableReports')
  await putIntoForm(reports!.find(({ _id }) => _id === dataset.id)!)
  closeTopmostContainer()
}

/** A report that has just been made for the expense. */
export async function addExpenseToReport(report: Report): Promise<void> {
  await putIntoForm(report)
  await pageInPage('hide')
}

/** The expense takes over where its report belongs, as far as the company wants that. */
async function putIntoForm(report: Report): Promise<void> {
  const form = expenseForm()
  const input = inputOf(form, 'report_id')
  if (!form || !input) return
  // Before the report: with that, the save buttons change, and they go by the department.
  if (features.newPermissionsChecks()) controller.loadDepartmentPartial(report.department_id)
  choose(input, report)
  const isNew = !expenseModel.getData('current_expense_from_json')
  const costCenters = await modules.costCenterController.getCostCentersFromFile()
  const ofReport = costCenters.find(({ id, active }) => id === report.cost_center_id && (active || !isNew))
  if (form.isConnected) modules.costCenterController.takeOverReportCostCenter(form, ofReport)
}
