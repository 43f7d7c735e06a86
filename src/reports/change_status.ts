import { globalConfig } from '../core/config/global'
import { logError } from '../core/logging'
import type { Department } from '../core/records/department'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import { controller, modules } from '../core/registry'
import { dataOf, failureOf } from '../core/requests/answers'
import type { Headers } from '../core/requests/api_provider'
import { sessionAtWork } from '../core/session_at_work'
import { settingsRepository } from '../core/settings'
import { getJSONFromLocalStorage, saveLastSyncDate } from '../core/storage'
import { Store } from '../core/store'
import { adviceOn, canReachServer, showErrorToast } from '../navigation/feedback'
import { readForm } from '../navigation/forms'
import { app_history } from '../navigation/history'
import { placeOf, type Tap } from '../navigation/routes'
import { shakeX } from '../ui/effects'
import { loader } from '../ui/page'
import { appStatusManager } from '../ui/status_store'
import { relations, saveReportInFile } from './report_file'
import * as reportRepository from './report_repository'

const COMMENT_ALWAYS_MANDATORY = 1
const COMMENT_MANDATORY_IF_ANY_EXPENSE_HAS_ALERTS = 2

/** An action that the user has chosen for a report, as the screen that asks for a comment shows it. */
export interface StatusChange {
  report_id: string
  report_name: string
  /** Where it leads. */
  status_id: string
  report_status_id: string
  action_id: string
  company_id: string
  department_id: string
}

/** Opens the screen on which the user confirms an action. */
export function changeReportStatus(tap: Tap): unknown {
  if (!canReachServer()) return undefined
  const change: StatusChange = {
    report_id: tap.reportId ?? '',
    report_name: tap.reportName ?? '',
    status_id: tap.targetStatusId ?? '',
    report_status_id: tap.reportStatusId ?? '',
    action_id: tap.actionId ?? '',
    company_id: tap.companyId ?? '',
    department_id: tap.departmentId ?? '',
  }
  return controller.report_status('slide:right', change)
}

/** Some companies want to know why a report leaves a status. */
export function changeReportStatusCommentIsMandatory(statusId: unknown): boolean {
  const origins = settingsRepository.getSettings<number[]>(
    'origin_statuses_apply_mandatory_report_status_change_comments',
    [],
  )
  if (origins.length > 0 && !origins.includes(Number(statusId))) return false
  const mode = settingsRepository.getSettings<unknown>('mandatory_report_status_change_comments', -1)
  if (mode !== COMMENT_MANDATORY_IF_ANY_EXPENSE_HAS_ALERTS) return mode === COMMENT_ALWAYS_MANDATORY
  return appStatusManager.getStatus<Expense[]>('report_expenses', []).some(({ alerts }) => alerts?.length)
}

interface Action {
  form: HTMLElement
  reportId: string
  actionId: string
  statusId: number
  headers: Headers
  comment?: string
}

/** Takes the action that the screen shows. */
export async function setReportAction(tap: Tap): Promise<void> {
  const form = placeOf(tap.element).querySelector<HTMLElement>('[data-form="report_status"]')!
  const { record, problem } = readForm(form)
  if (problem) {
    void shakeX(form, 7, -7, 100, 5)
    form.querySelector('textarea')?.focus()
    return
  }
  const reportId = tap.id ?? ''
  await take({
    form,
    reportId,
    actionId: tap.action ?? '',
    statusId: Number(form.dataset.statusId),
    headers: headersFor(reportId, Number(tap.companyId), Number(tap.departmentId)),
    ...(record.status_comment ? { comment: String(record.status_comment) } : {}),
  })
}

/** Whoever approves for a department does it in its name. */
function headersFor(reportId: string, companyId: number, departmentId: number): Headers {
  const isOfTeam = reportRepository.getReportUnderReview(reportId) !== undefined
  const chosen = isOfTeam ? appStatusManager.getStatus('myTeamReports.filters') : {}
  const wanted = departmentId || Number(chosen.department)
  const department = getJSONFromLocalStorage<Department[]>('allDepartments', []).find(({ id }) => id === wanted)
  return {
    company: companyId || chosen.company,
    ...(department && modules.roleRepository.isValidatorInDepartment(department) && { department: department.id }),
    ...(isOfTeam && { AppVersion: false }),
  }
}

/** Forms whose action has been sent: it may have taken effect even though no answer has come. */
const sent = new WeakSet<HTMLElement>()

async function take(action: Action, skipWarnings?: number[]): Promise<void> {
  const { form, reportId, actionId, headers, comment } = action
  const session = sessionAtWork()
  loader('show')
  let report: Report | undefined
  try {
    if (sent.has(form)) report = await findTaken(action)
    sent.add(form)
    const body = { ...(comment && { comment }), ...(skipWarnings && { skipWarnings }) }
    report ??= dataOf(await reportRepository.setReportAction(reportId, actionId, headers, body))
  } catch (failure) {
    if (sessionAtWork() !== session) return
    const { status = 0, answer } = failureOf(failure)
    const isRefused = status >= 400 && status < 500
    if (isRefused) sent.delete(form)
    if (status === 409 && answer?.warnings && !skipWarnings) {
      const repeat = (accepted: number[]) => take(action, accepted)
      return modules.warningsController.showApiWarnings(answer.warnings, reportId, repeat)
    }
    if (!isRefused) report = await findTaken(action).catch(() => undefined)
    if (!report) return tellFailure(failure)
  }
  if (sessionAtWork() !== session) return
  await leave(form, report)
}

/** The report, if the server has carried out the action already, or the user's part of one that others have to follow. */
async function findTaken({ reportId, actionId, statusId, headers }: Action): Promise<Report | undefined> {
  const [answer, actions] = await Promise.all([
    reportRepository.getReportFromApi(reportId, headers, { with: relations() }),
    reportRepository.getReportActionsFromApi(reportId, headers),
  ])
  const report = dataOf(answer)
  const known = appStatusManager.getStatus<Report>('report').history?.length ?? 0
  const hasMoved = report.history?.slice(known).some(({ transition }) => transition.status_id === statusId)
  const isSigned = actions.data?.some(({ id, taken }) => String(id) === actionId && taken)
  return hasMoved || isSigned ? report : undefined
}

function tellFailure(failure: unknown): void {
  logError(failure, 'SET_REPORT_ACTION_ERROR')
  loader('hide')
  showErrorToast(adviceOn(failure, 'lang-set-status-error'))
}

/** The server has done it, whatever becomes of the phone's own record. */
async function leave(form: HTMLElement, report: Report): Promise<void> {
  if (!reportRepository.getReportUnderReview(report._id)) {
    saveLastSyncDate()
    await saveReportInFile(report).catch((error) => logError(error, 'SET_REPORT_ACTION_ERROR'))
  }
  Store.remove('myTeamReports')
  if (form.isConnected) app_history.goBack(true)
  // The user has left without waiting for the answer.
  else app_history.reloadList(globalConfig.templates.current === 'report_detail')
}
