import { globalConfig } from '../core/config/global'
import type { Expense } from '../core/records/expense'
import { modules } from '../core/registry'
import { selectedCard } from './cards'
import { isFree } from './known_expenses'

const { tarjeta } = globalConfig.tickets.payment_method_names

/** Which expenses can justify a movement, in the order of the choices: of the selected card, paid by any card, all. */
const choices: ((expense: Expense, card?: number) => boolean)[] = [
  ({ card_id }, card) => card_id != null && card_id === card,
  ({ payment_method }) => payment_method === tarjeta,
  () => true,
]

/** The expenses that the server has and nobody has reconciled, by day, the newest first. */
export async function getExpensesGroupedByDay(choice = 0): Promise<Record<string, Expense[]>> {
  const card = selectedCard()
  const isOffered = (expense: Expense) =>
    !expense._id.includes('localId') && isFree(expense) && choices[choice]?.(expense, card)
  const expenses = await modules.expenseRepository.getExpensesFromFile()
  return modules.expenseController.daysOf(expenses.filter(isOffered))
}
