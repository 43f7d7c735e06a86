import { apiPath } from '../core/config/global'
import { fieldPermissionByTypeAndCategory } from '../core/field_permissions'
import { modules } from '../core/registry'
import { App } from '../core/requests/app_requests'
import { askBeforeDeletion, deleteRecord } from '../navigation/delete_record'
import { canReachServer } from '../navigation/feedback'
import { feedbackModal } from '../navigation/modals'
import { contextMenu, isContextMenuShowing } from '../navigation/panels'
import { forgetReport } from './report_file'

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
  return askBeforeDeletion('lang-delete-report', 'lang-delete-report-confirmation', 'deleteReport', id)
}

/** The expenses of a report stay, free for another one. */
export const deleteReport = (id: string): Promise<void> =>
  deleteRecord({
    id,
    request: () => App.cargarAjax('DELETE', apiPath('report', id)),
    forget: () => forgetReport(id),
    problem: 'lang-delete-report-error',
    errorTag: 'DELETE_REPORT_ERROR',
  })
