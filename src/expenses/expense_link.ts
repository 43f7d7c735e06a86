import { controller } from '../core/registry'
import { showContentUnavailableModal } from '../navigation/links'
import { expenseRepository } from './expense_repository'

/** Opens the expense that a link names last, if it is on the phone. */
export async function openExpenseLink(url: string): Promise<void> {
  const id = url.split('/').at(-1)
  const expenses = await expenseRepository.getExpensesFromFile()
  if (id && expenses.some(({ _id }) => _id === id)) await controller.detail('slide:up', id)
  else showContentUnavailableModal()
}
