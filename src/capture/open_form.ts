import { expenseAtHand } from '../core/expense_at_hand'
import { controllerMember } from '../core/registry'
import { app_history, type HistoryEntry } from '../navigation/history'

/** The form that the picture is taken for, once the expense has one. */
export const openForm = (): HistoryEntry | undefined =>
  app_history.history.find(
    ({ name, expense }) => expense === expenseAtHand() && (name === 'newTicket' || name === 'detail'),
  )

/** Opens it again with what its user has entered. */
export async function returnToForm(): Promise<void> {
  const form = openForm()
  if (form) await controllerMember(form.name)?.('slideV:down', ...form.params.slice(1))
}
