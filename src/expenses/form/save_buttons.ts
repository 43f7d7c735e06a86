import { features } from '../../core/features'
import type { Expense } from '../../core/records/expense'
import { expenseModel } from '../../core/state_models'
import { app_history } from '../../navigation/history'
import { offerSave } from '../../navigation/save_button'
import { currentPage } from '../../ui/page'
import { getExternalSourceExpenseId } from '../external_source'
import { inputNamed } from '../form_inputs'
import { canDeleteExpense, maySave } from '../rights'

const show = (element: Element | null, isShown: boolean) => element?.classList.toggle('display-n', !isShown)

/** The status of the report that the form names. */
const chosenStatus = (page: HTMLElement) => inputNamed(page, 'report_id')?.dataset.statusId

/** Where roles decide, a change of department can take the right to delete away; it gives back none that the report withholds. */
function handleExpenseDestroyPermissions(departmentId: unknown, isLockedForDelete: boolean): void {
  if (!features.newPermissionsChecks()) return
  const page = currentPage()
  const stored: Partial<Expense> = expenseModel.getData('current_expense_from_json') ?? {}
  const mayDelete = canDeleteExpense(
    chosenStatus(page),
    stored.locked_for_edit,
    isLockedForDelete,
    stored.conciliation_status,
    stored.status_id,
    stored.remote_uri,
    departmentId as number,
  )
  show(page.querySelector('#delete-expense-buttons'), mayDelete)
}

/** Whether an expense may be deleted depends on its department. */
export function onDepartmentChange(element: HTMLElement): void {
  const { value } = element as HTMLInputElement
  const lock = element.closest('[data-form]')?.querySelector<HTMLInputElement>('input[name="locked_for_delete"]')
  handleExpenseDestroyPermissions(value, lock?.value === 'true')
}

/** Shows the buttons that save and delete as far as the user may: depends on report and department of the form. */
export function configureSaveButtons(): void {
  const page = currentPage()
  const entered = (name: string) => inputNamed(page, name)?.value
  const stored = expenseModel.getData('current_expense_from_json')
  const id = stored?._id ?? getExternalSourceExpenseId()
  const departmentId = entered('department_id') || (id ? stored?.department_id : null)
  handleExpenseDestroyPermissions(departmentId, entered('locked_for_delete') === 'true')

  const isAllowed = !app_history.isInMyTeamExpenseDetail() && maySave(chosenStatus(page), id, departmentId)
  show(page.querySelector('#save-expense-buttons'), isAllowed)
  offerSave(isAllowed, id)
}
