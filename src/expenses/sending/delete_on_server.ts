import { apiPath } from '../../core/config/global'
import { companyHeader } from '../../core/current_user'
import type { Expense } from '../../core/records/expense'
import { dataOf, failureOf } from '../../core/requests/answers'
import { type Answer, apiProvider } from '../../core/requests/api_provider'
import { isReconciledByCard, resetZelCardExpense } from '../card_expense'

/** Resolves with the record that takes the expense's place, if one does. */
export async function deleteOnServer(expense: Expense): Promise<Expense | undefined> {
  const [method, path] = isReconciledByCard(expense)
    ? ['POST', apiPath('ticket', expense._id, 'actions', 'restore-zel-card-expense')]
    : ['DELETE', apiPath('ticket', expense._id)]
  const headers = {
    ...companyHeader(expense.company_id),
    ...(expense.department_id ? { department: expense.department_id } : {}),
  }
  let answer: Answer<Expense | undefined>
  try {
    answer = await apiProvider.sendRequest(method!, path!, headers)
  } catch (failure) {
    // Deleted elsewhere: a change that waits here would otherwise keep it on the phone for ever.
    if (failureOf(failure).status === 404) return undefined
    throw failure
  }
  const restored = dataOf(answer)
  return isReconciledByCard(expense) ? (restored ?? resetZelCardExpense({ ...expense })) : undefined
}
