import { globalConfig } from '../core/config/global'
import type { Expense } from '../core/records/expense'
import { app_history } from '../navigation/history'

/** Marks in the history: a card expense waits for its photo, a mailed one for its category. */
export const EXPENSE_WITHOUT_PICTURE = 'EXPENSE_WITHOUT_PICTURE'
export const EXPENSE_WITHOUT_CATEGORY = 'EXPENSE_WITHOUT_CATEGORY'

const markNamed = (mark: string) => app_history.history.find(({ name }) => name === mark)

export const comesFromAnZelCardExpense = (): boolean => markNamed(EXPENSE_WITHOUT_PICTURE) !== undefined
export const comesFromAnRobotExpense = (): boolean => markNamed(EXPENSE_WITHOUT_CATEGORY) !== undefined
export const comesFromAnExternalSource = (): boolean => comesFromAnZelCardExpense() || comesFromAnRobotExpense()

/** Of the expense that the user completes. */
export const getExternalSourceExpenseId = () =>
  (markNamed(EXPENSE_WITHOUT_PICTURE) ?? markNamed(EXPENSE_WITHOUT_CATEGORY))?.params[1] as string | undefined

/** A new expense is an invoice when it completes one that came by mail. */
export function getDefaultExpenseType(expense?: Partial<Expense>): number {
  const { TICKET_ID, INVOICE_ID } = globalConfig.entities
  if (expense?.type_id != null) return expense.type_id
  return comesFromAnRobotExpense() && !comesFromAnZelCardExpense() ? INVOICE_ID : TICKET_ID
}
