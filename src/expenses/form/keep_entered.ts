import { uniq } from 'lodash-es'
import { globalConfig } from '../../core/config/global'
import { withExpense } from '../../core/expense_at_hand'
import { modules } from '../../core/registry'
import { expenseModel } from '../../core/state_models'
import { app_history } from '../../navigation/history'
import { isBegun, isUntouched } from '../../navigation/touched_fields'
import { entered } from '../form_inputs'
import { type Draft, keepUnfinished } from '../sending/save_expense'
import { changesIn } from './changes'
import { ownId } from './save_form'
import { readTicket } from './save_ticket'

/** What somebody has entered on the form of the expense at hand, and not saved. */
function entriesAtHand(): Draft | undefined {
  const { form, current_expense_from_json: stored } = expenseModel.getData()
  if (!form) return undefined
  const isMileage = entered(form, 'type_id') === String(globalConfig.tickets.types.km)
  const { draft } = isMileage ? modules.mileageForm.readMileage(form) : readTicket(form, stored?._id)
  const isTypedIn = isBegun(form) && !isUntouched(form)
  // To photograph a receipt anew, its owner needs to have it still.
  if (!(isTypedIn || (!stored && draft.local_path))) return undefined
  // Nobody has said that it was nothing.
  const amount = entered(form, 'amount') ? draft.amount : null
  return changesIn(form, { ...draft, _id: stored?._id ?? ownId(), amount } as Draft)
}

/** For a session that ends by itself: what its user was entering waits in their list until they go on with it. */
export async function keepEntered(): Promise<void> {
  const expenses = uniq(app_history.history.flatMap(({ expense }) => expense ?? []))
  const drafts = expenses.flatMap((expense) => withExpense(expense, entriesAtHand) ?? [])
  for (const draft of drafts) await keepUnfinished(draft)
}
