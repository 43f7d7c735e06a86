import './reconciliation.css'
import { getCurrentUser } from '../core/current_user'
import { logError } from '../core/logging'
import type { Expense } from '../core/records/expense'
import { modules } from '../core/registry'
import { app_history } from '../navigation/history'
import { getPermissions, showError } from './grants'
import { getConciliationDataByMovementId, getMovement, match } from './requests'

const NAME = 'conciliationDetail'

/** Where the server has the receipt of an expense: its first page, when there are several. */
const getTicketUriFromExpense = ({ images, remote_uri }: Expense): string =>
  (images?.length ? images[0]?.remote_uri : remote_uri) ?? ''

/** A movement with all that was reconciled together with it. */
export async function load(idMovement: string) {
  const [context, { expenses, movements }] = await Promise.all([
    modules.expenseController.listContext(),
    getConciliationDataByMovementId(idMovement),
    getMovement(idMovement),
  ])
  const [expense] = expenses
  if (!expense) throw new Error('Nothing is reconciled with the movement')
  const own = expenses.filter(({ user_id }) => user_id === getCurrentUser()?.id)
  await Promise.all([
    // Only what the server can still compare is shown as reconciled.
    match(expense._id, idMovement),
    // Their forms open from the phone, which may not know yet what was made elsewhere.
    ...own.map(({ _id }) =>
      modules.expenseController.bringToPhone(_id).catch((error) => logError(error, 'GETTING_EXPENSES_FROM_API_ERROR')),
    ),
  ])
  return {
    ...context,
    idMovement,
    expense,
    expenses,
    movements,
    reason: expense.pivot?.motif,
    images: expenses.map(getTicketUriFromExpense),
    expenseIds: expenses.map(({ _id }) => _id),
    perms: getPermissions(),
  }
}

/** Who comes back to what has been taken apart elsewhere, or can't be had, goes on to the movements. */
export function explain(failure: unknown): true {
  const isOnTheWayBack = app_history.findTemplateIndex(NAME) > -1 && app_history.findCurrentTemplateName() !== NAME
  if (!isOnTheWayBack) return showError(failure)
  app_history.removeTemplateFromHistory(NAME)
  app_history.goBack(true)
  return true
}

export function afterRender(): Promise<void> {
  // What has been reconciled can't be chosen again: the way back leads to the movements.
  for (const step of ['conciliationExpenses', 'conciliationPreview']) app_history.removeTemplateFromHistory(step)
  return modules.expensePicController.loadImagesSlider()
}
