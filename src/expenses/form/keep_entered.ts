import { uniq } from 'lodash-es'
import { globalConfig } from '../../core/config/global'
import { getActiveCompanyId } from '../../core/current_user'
import { type ExpenseAtHand, expenseAtHand, withExpense } from '../../core/expense_at_hand'
import { logError } from '../../core/logging'
import { ocr } from '../../core/receipt_reading'
import { modules } from '../../core/registry'
import { expenseModel } from '../../core/state_models'
import { app_history } from '../../navigation/history'
import { isBegun, isUntouched } from '../../navigation/touched_fields'
import { dayjs } from '../../ui/dates'
import { getDefaultExpenseType } from '../external_source'
import { entered } from '../form_inputs'
import { type Draft, keepUnfinished } from '../sending/save_expense'
import { changesIn } from './changes'
import { newExpense } from './new_expense'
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

/** A new expense of which there is only a receipt so far: its category is chosen while that is read. */
const photographed = () =>
  ({
    ...newExpense(getDefaultExpenseType(), null, getActiveCompanyId() ?? -1),
    _id: ownId(),
    date: dayjs().format('YYYY-MM-DD HH:mm:ss'),
    amount: null,
  }) as unknown as Draft

/** The same with a picture that the form gets only once it has been read. */
function draftAtHand(): Draft | undefined {
  const entries = entriesAtHand()
  const { form, current_expense_from_json: stored } = expenseModel.getData()
  const { local_path, images = null } = ocr.getData()
  const isKnown = [stored?.ocr?.local_path, form && entered(form, 'local_path')].includes(local_path)
  if (!local_path || isKnown) return entries
  const { id } = expenseAtHand()
  return { ...(entries ?? (id ? ({ _id: id } as Draft) : photographed())), local_path, images }
}

/**
 * For a session that ends by itself: what its user was entering waits in their list until they go on with it. All of it begins
 * at once, before another session can take over.
 */
export async function keepEntered(): Promise<void> {
  const expenses = uniq(app_history.history.flatMap(({ expense }) => expense ?? []))
  const keep = async (expense: ExpenseAtHand) => {
    const draft = withExpense(expense, draftAtHand)
    if (draft) await keepUnfinished(draft)
  }
  // One that can't be kept costs its user no other.
  await Promise.all(expenses.map((expense) => keep(expense).catch((error) => logError(error, 'KEEPING_ENTRIES_ERROR'))))
}
