import { cloneDeepWith } from 'lodash-es'
import { apiPath, globalConfig } from '../core/config/global'
import { companyHeader, getActiveCompanyId } from '../core/current_user'
import { features } from '../core/features'
import { file_manager } from '../core/files/file_manager'
import { logError } from '../core/logging'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import { controller, modules } from '../core/registry'
import { dataOf, failureOf } from '../core/requests/answers'
import type { Answer } from '../core/requests/api_provider'
import { RequestFailure } from '../core/requests/http'
import { App } from '../core/requests/older_requests'
import { withParams } from '../core/requests/with_params'
import { sessionAtWork } from '../core/session_at_work'
import { saveLastSyncDate } from '../core/storage'
import { adviceOn, showErrorToast } from '../navigation/feedback'
import { fieldsBeyond, markField, readForm, showFormProblem } from '../navigation/forms'
import { app_history } from '../navigation/history'
import { feedbackModal, isFeedbackShowing, successNotificationMessage } from '../navigation/modals'
import { isPageInPageShowing, pageInPage } from '../navigation/panels'
import { getLocalizedString } from '../ui/localization'
import { loader, part, watchScreen } from '../ui/page'
import { appStatusManager } from '../ui/status_store'
import { createdAs, forgetSent, noteSent } from './lost_reports'
import { addExpenseToReport } from './report_choice'
import { saveReportInFile } from './report_file'
import * as reportRepository from './report_repository'
import * as reportTypesRepository from './report_types_repository'

type Payload = Record<string, unknown>

const { REPORT_ID } = globalConfig.entities

let isSaving = false

/** Saves the report on the open form: a new one, or the changes in one that is stored. Two taps save it once. */
export async function saveReport(checkWarnings = true): Promise<void> {
  const form = part('.page-in-page').querySelector<HTMLElement>('[data-form="report_data"]')
  if (!form || isSaving) return
  isSaving = true
  loader('showOnTop')
  try {
    await save(form, checkWarnings)
  } catch (error) {
    // Nobody stays under the cover for good.
    logError(error, 'SAVE_REPORT_ERROR')
    loader('hide')
  } finally {
    isSaving = false
  }
}

/** The user has read the warnings and goes on. */
export async function saveReportNoCheckWarnings(): Promise<void> {
  if (isFeedbackShowing()) await feedbackModal('hide')
  await saveReport(false)
}

async function save(form: HTMLElement, checkWarnings: boolean): Promise<void> {
  const payload = readReport(form)
  if (!payload) return loader('hide')
  const [session, isSameScreen] = [sessionAtWork(), watchScreen()]
  let report: Report
  let isNew: boolean
  try {
    const id = form.dataset.id || (await createdAs(form))
    isNew = !id
    if (id && payload.custom_fields) {
      const { custom_fields } = await reportRepository.getReportById(id)
      payload.custom_fields = { ...fieldsBeyond(form, custom_fields), ...payload.custom_fields }
    }
    if (checkWarnings && (await hasWarnings(payload, id))) return loader('hide')
    if (isNew) await noteSent(form, payload.name)
    app_history.savePendingMethod('saveReport', [checkWarnings])
    report = await send(payload, id)
    app_history.emptyPendingMethod()
  } catch (failure) {
    return tellFailure(form, failure)
  }
  // From here on it is saved, whatever becomes of the phone's own records.
  if (sessionAtWork() !== session) return
  await keep(report, payload, isNew).catch((error) => logError(error, 'SAVE_REPORT_ERROR'))
  await leaveForm(form, report, isSameScreen)
}

/** What the form holds, as the server takes it; nothing when something is missing or wrong. */
function readReport(form: HTMLElement): Payload | undefined {
  const { record, problem } = readForm(form)
  if (problem) {
    void showFormProblem(problem)
    return undefined
  }
  // Whatever looks like markup is dropped.
  const payload: Payload = cloneDeepWith(record, (value) =>
    typeof value === 'string' ? value.replace(/<[^>]*>?/g, '') : undefined,
  )
  // Without a time, a period lasts from the beginning of its first day to the end of its last.
  for (const [name, time] of [
    ['date_from', '00:00:00'],
    ['date_to', '23:59:59'],
  ] as const) {
    const date = payload[name]
    if (typeof date === 'string' && date.length === 10) payload[name] = `${date} ${time}`
  }
  const { date_from, date_to, report_type_id } = payload
  if (date_from && date_to && date_from > date_to) {
    for (const name of ['date_from', 'date_to']) markNamed(form, name)
    showErrorToast(getLocalizedString('lang-from-no-later-than-to'))
    return undefined
  }
  const limits = reportTypesRepository.findReportTypeById(report_type_id)?.limits
  return {
    user_id: modules.userController.getCurrentUserId(),
    company_id: getActiveCompanyId(),
    status_id: Number(form.dataset.statusId) || 0,
    ...payload,
    ...('report_type_id' in payload && { report_type_id: Number(report_type_id) || null }),
    ...(limits && expensesOfReport().length === 0 && { limits }),
  }
}

const expensesOfReport = (): Expense[] => appStatusManager.getStatus('report_expenses', [])

async function hasWarnings(payload: Payload, id?: string): Promise<boolean> {
  if (!features.hasFeature(features.FEATURE_APP_ALERTS)) return false
  const reports = await reportRepository.getReportsFromFile()
  const context = { report: payload as Partial<Report>, reports, relatedElements: expensesOfReport() }
  const { handleWarnings } = modules.warningsController
  return Boolean(handleWarnings(payload, id ? 'onReportUpdate' : 'onReportSave', id, context))
}

async function send(payload: Payload, id?: string): Promise<Report> {
  const relations = 'alerts,alerts.alertTypesCompany,alerts.alertLevel,alerts.alertType'
  const params = features.hasFeature(features.FEATURE_APP_ALERTS) ? { with: relations } : {}
  const [method, path] = id ? ['PUT', apiPath('report', id)] : ['POST', apiPath('report')]
  const { custom_fields, ...fields } = payload
  const body = custom_fields ? { ...fields, custom_fields: JSON.stringify(custom_fields) } : fields
  return dataOf(await App.cargarAjax<Answer<Report>>(method!, withParams(path!, params), body, companyHeader()))
}

/** Brings the phone's records into line with what the server has stored. */
async function keep(report: Report, payload: Payload, isNew: boolean): Promise<void> {
  saveLastSyncDate()
  if (isNew) modules.userRepository.saveEntityDataInPreferencesIfNeeded({ ...payload }, REPORT_ID)
  await saveReportInFile(report)
  await modules.advancePaymentsRepository.updateAdvancePaymentReportsInFile(report)
  if (isNew || expensesOfReport().length === 0) return
  // What the report says can matter to the rules for its expenses.
  const { handleAlerts } = modules.alertController
  await file_manager.changeJSONInFile<Expense>('tickets', (expenses) =>
    expenses.map((expense) =>
      expense.report_id === report._id
        ? { ...handleAlerts('onReportUpdate', expense, { report }), unsync: true }
        : expense,
    ),
  )
}

async function leaveForm(form: HTMLElement, report: Report, isSameScreen: () => boolean): Promise<void> {
  const { goto } = form.dataset
  // The user has closed the sheet without waiting for the answer.
  if (!isSameScreen() || !isPageInPageShowing()) return app_history.reloadList(isSameScreen())
  if (goto === 'addExpenseToReport') {
    await addExpenseToReport(report)
    return loader('hide')
  }
  await pageInPage('hide')
  if (goto === 'reports') return void controller.reports()
  loader('hide')
  successNotificationMessage('lang-update-report-ok')
  app_history.reloadCurrentTemplate()
}

const markNamed = (form: HTMLElement, name: string): void => {
  const field = form.querySelector<HTMLInputElement>(`[name="${CSS.escape(name)}"]`)
  if (field) markField(field)
}

const NAME_TAKEN = 'El valor ya está en uso.'

function tellFailure(form: HTMLElement, failure: unknown): void {
  const { status = 0, answer } = failureOf(failure)
  if (status >= 400 && status < 500) forgetSent(form)
  // The request layer runs the save again with a new token, or has told the user.
  if ((status === 401 || status === 403) && !(failure instanceof RequestFailure)) return
  app_history.emptyPendingMethod()
  logError(failure, 'SAVE_REPORT_ERROR')
  loader('hide')
  const errors = answer?.errors ?? {}
  for (const name of Object.keys(errors)) markNamed(form, name)
  showErrorToast(adviceOn(failure, problemIn(errors)))
}

function problemIn(errors: Record<string, unknown> & { message?: { name?: string }; name?: string[] }): string {
  if (errors.message?.name === 'duplicate_key' || errors.name?.[0] === NAME_TAKEN) return 'lang-report-name-exists'
  if (errors.date_from || errors.date_to) return 'lang-from-no-later-than-to'
  return errors.advance_payment_id ? 'lang-advance-payment-has-report' : 'lang-save-report-error'
}
