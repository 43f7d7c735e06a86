import { downloadExpenses } from './download_expenses'
import { canEditExpense } from './rights'

export const expenseController = { downloadExpenses, canEditExpense }

export type ExpenseController = typeof expenseController
