import { apiPath } from '../core/config/global'
import { fieldPermissionByTypeAndCategory } from '../core/field_permissions'
import { modules } from '../core/registry'
import { App } from '../core/requests/app_requests'
import { asksToDelete, deleteRecord } from '../navigation/delete_record'
import { canReachServer } from '../navigation/feedback'
import { feedbackModal } from '../navigation/modals'
import { contextMenu, isContextMenuShowing } from '../navigation/panels'
import { forgetReport } from './report_file'

/** Asks first, unless the report holds expenses that must not be without one. */
export async function deleteReportEventHandler({ dataset: { id = '' } }: HTMLElement): Promise<void> {
  if (isContextMenuShowing()) await contextMenu('hide', 'top')
  if (!canReachServer()) return
  const [all, { entities, allowances, company_currency }] = await Promise.all([
    modules.expenseRepository.getExpensesByReportId(id),
    modules.expenseController.listContext(),
  ])
  const expenses = all.filter(({ type_id, category_id }) =>
    fieldPermissionByTypeAndCategory(entities, Number(type_id), category_id, 'report_id', 'mandatory'),
  )
  if (expenses.length > 0)
    return void feedbackModal('show', 'protected_report', 'center', { expenses, allowances, company_currency })
  if (await asksToDelete('lang-delete-report', 'lang-delete-report-confirmation')) await deleteReport(id)
}

/** The expenses of a report stay, free for another one. */
const deleteReport = (id: string): Promise<void> =>
  deleteRecord({
    id,
    request: () => App.cargarAjax('DELETE', apiPath('report', id)),
    forget: () => forgetReport(id),
    problem: 'lang-delete-report-error',
    errorTag: 'DELETE_REPORT_ERROR',
  })
