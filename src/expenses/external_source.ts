import { globalConfig } from '../core/config/global'
import { expenseAtHand } from '../core/expense_at_hand'
import type { Expense } from '../core/records/expense'

/** A payment with the company's card waits for its photo, an invoice of the mail robot for its category. */
export const comesFromAnZelCardExpense = (): boolean => expenseAtHand().lacks === 'picture'
export const comesFromAnRobotExpense = (): boolean => expenseAtHand().lacks === 'category'
export const comesFromAnExternalSource = (): boolean => expenseAtHand().lacks !== undefined

/** Of the expense that the user completes. */
export const getExternalSourceExpenseId = (): string | undefined =>
  comesFromAnExternalSource() ? expenseAtHand().id : undefined

/** A new expense is an invoice when it completes one that came by mail. */
export function getDefaultExpenseType(expense?: Partial<Expense>): number {
  const { TICKET_ID, INVOICE_ID } = globalConfig.entities
  if (expense?.type_id != null) return expense.type_id
  return comesFromAnRobotExpense() ? INVOICE_ID : TICKET_ID
}
