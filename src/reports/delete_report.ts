import { omit } from 'lodash-es'
import { apiPath } from '../core/config/global'
import { fieldPermissionByTypeAndCategory } from '../core/field_permissions'
import { file_manager } from '../core/files/file_manager'
import { logError } from '../core/logging'
import { removeOwnRecord } from '../core/own_records'
import type { Expense } from '../core/records/expense'
import { modules } from '../core/registry'
import { failureOf } from '../core/requests/answers'
import { App } from '../core/requests/older_requests'
import { sessionAtWork } from '../core/session_at_work'
import { saveLastSyncDate } from '../core/storage'
import { adviceOn, askBefore, canReachServer, showDialog } from '../navigation/feedback'
import { app_history } from '../navigation/history'
import { feedbackModal, isFeedbackShowing } from '../navigation/modals'
import { contextMenu, isContextMenuShowing } from '../navigation/panels'
import { getLocalizedString } from '../ui/localization'
import { loader, watchScreen } from '../ui/page'

/** Asks first, unless the report holds expenses that must not be without one. */
export async function deleteReportEventHandler({ dataset: { id = '' } }: HTMLElement): Promise<unknown> {
  if (isContextMenuShowing()) await contextMenu('hide', 'top')
  if (!canReachServer()) return undefined
  const [all, { entities, allowances, company_currency }] = await Promise.all([
    modules.expenseRepository.getExpensesByReportId(id),
    modules.expenseController.listContext(),
  ])
  const expenses = all.filter(({ type_id, category_id }) =>
    fieldPermissionByTypeAndCategory(entities, Number(type_id), category_id, 'report_id', 'mandatory'),
  )
  if (expenses.length > 0)
    return feedbackModal('show', 'protected_report', 'center', { expenses, allowances, company_currency })
  return askBefore(getLocalizedString('lang-delete-report'), getLocalizedString('lang-delete-report-confirmation'), {
    name: getLocalizedString('lang-ok'),
    data_attributes: { ruta: 'deleteReport', id },
    color: 'bg-c-3 color-w-0100',
  })
}

/** Deletes a report on the server, then on the phone; its expenses stay, free for another one. */
export async function deleteReport(id: string): Promise<void> {
  if (isFeedbackShowing()) void feedbackModal('hide')
  const [session, isSameScreen] = [sessionAtWork(), watchScreen()]
  app_history.savePendingMethod('deleteReport', [id])
  loader('show')
  try {
    await App.cargarAjax('DELETE', apiPath('report', id))
  } catch (failure) {
    const { status } = failureOf(failure)
    // The request layer runs the deletion again with a new token, or has told the user.
    if (status === 401 || status === 403) return
    // It is gone already when an earlier answer was lost.
    if (status !== 404) return tellFailure(failure)
  }
  if (sessionAtWork() !== session) return
  app_history.emptyPendingMethod()
  await removeFromPhone(id).catch((error) => logError(error, 'DELETE_REPORT_ERROR'))
  const isOnScreen = app_history.history.at(-1)?.params.includes(id)
  if (isOnScreen) app_history.goBack(true)
  else app_history.reloadList(isSameScreen())
}

function tellFailure(failure: unknown): void {
  app_history.emptyPendingMethod()
  logError(failure, 'DELETE_REPORT_ERROR')
  loader('hide')
  void showDialog(adviceOn(failure, 'lang-delete-report-error'), getLocalizedString('lang-error'))
}

async function removeFromPhone(id: string): Promise<void> {
  saveLastSyncDate()
  await Promise.all([
    removeOwnRecord('reports', id),
    file_manager.changeJSONInFile<Expense>('tickets', (expenses) =>
      expenses.map((expense) => (String(expense.report_id) === id ? omit(expense, 'report_id') : expense)),
    ),
  ])
}
