import { globalConfig } from '../core/config/global'
import { controller } from '../core/registry'
import { showContentUnavailableModal } from '../navigation/links'
import * as expenseRepository from './expense_repository'

const { km } = globalConfig.tickets.types

/** Opens the expense that a link names last, if it is on the phone. */
export async function openExpenseLink(url: string): Promise<void> {
  const id = url.split('/').at(-1)
  const expense = (await expenseRepository.getExpensesFromFile()).find(({ _id }) => _id === id)
  if (!expense) showContentUnavailableModal()
  else if (expense.type_id === km) await controller.kilometres('slide:up', expense._id)
  else await controller.detail('slide:up', expense._id)
}
