import { RECONCILED_BY_CARD } from '../core/config/expenses'
import { globalConfig } from '../core/config/global'
import { features } from '../core/features'
import type { Expense } from '../core/records/expense'
import { OPEN, type ReportStatus } from '../core/records/report_status'
import { modules } from '../core/registry'

const { status, types } = globalConfig.tickets

/** Ids come from records, or as the text of an attribute. */
type Id = number | string | null | undefined

/** Nothing without a report, or with a status that nobody knows. */
export const reportStatus = (id: Id): ReportStatus | undefined =>
  id == null || id === '' ? undefined : modules.workflows.findReportStatus(id)

const mayInStatus = ({ id }: ReportStatus, departmentId: Id): boolean =>
  modules.reportStatusRepository.hasUserReportStatusPermission(id, departmentId)

const may = (method: 'store' | 'update' | 'destroy', departmentId: Id): boolean =>
  Boolean(modules.userController.getPermissionsForEntityAndMethod('expenses', method, departmentId))

/** Whether the user may save an expense: depends on the status of its report, if it is in one, and on the user's role. */
export function maySave(reportStatusId: Id, id: unknown, departmentId: Id): boolean {
  const report = reportStatus(reportStatusId)
  const isOpen = !report || (!features.newPermissionsChecks() && Number(report.type_id) === OPEN)
  return may(id ? 'update' : 'store', departmentId) && (isOpen || mayInStatus(report, departmentId))
}

/** Whether the user may make expenses, in one of their departments at least. */
export const mayCreateExpenses = (): boolean =>
  [undefined, ...modules.userController.getCurrentUserDepartments().map(({ id }) => id)].some((id) => may('store', id))

/** Whether more than its report can be changed. Where roles decide, a lock counts only in a report. */
export function canEditExpense(reportStatusId: Id, lockedForEdit: unknown, id: unknown, departmentId: Id): boolean {
  const isLocked = lockedForEdit && (!features.newPermissionsChecks() || reportStatus(reportStatusId))
  return !isLocked && maySave(reportStatusId, id, departmentId)
}

export function canDeleteExpense(
  reportStatusId: Id,
  lockedForEdit: unknown,
  lockedForDelete: unknown,
  conciliationStatus: unknown,
  statusId: unknown,
  remoteUri: unknown,
  departmentId: Id,
): boolean {
  if (statusId === status.cancelado || lockedForEdit) return false
  if (conciliationStatus === RECONCILED_BY_CARD && !remoteUri) return false
  const unlocks = () => modules.userRepository.currentUserHasPermissionOnAction('can_delete_locked_for_delete_expenses')
  if ((lockedForDelete && !unlocks()) || !may('destroy', departmentId)) return false
  const report = reportStatus(reportStatusId)
  if (!report || Number(report.type_id) === OPEN) return true
  return features.newPermissionsChecks() && may('update', departmentId) && mayInStatus(report, departmentId)
}

/** The screen that a row opens. */
export function getExpenseRouteFromExpenseList(
  screen: string | undefined,
  typeId: number,
  statusId: number,
  expense: Partial<Expense> | undefined,
  reportStatusId: Id,
  lockedForEdit: unknown,
  id: unknown,
  departmentId: Id,
): string {
  if (screen) return screen
  if (typeId === types.km) return 'kilometres'
  if (!canEditExpense(reportStatusId, lockedForEdit, id, departmentId)) return 'detail'
  if (statusId === status.expense_zel_card_no_photo) return 'expense_assign_photo'
  if (expense && !expense.category_id) return 'expense_select_category'
  // A card movement whose expense is not on the phone.
  return expense ? 'detail' : 'handle_not_local_zel_card_expense'
}
