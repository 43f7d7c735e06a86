import { groupBy, mapValues } from 'lodash-es'
import { globalConfig } from '../../core/config/global'
import type { Category } from '../../core/records/category'
import type { Expense } from '../../core/records/expense'
import { modules } from '../../core/registry'
import { fillDecimals } from '../../ui/values/numbers'
import { getPaymentMethodById } from '../payment/payment_methods'
import { daysOf } from './months'

type AmountField = 'amount' | 'rate_amount' | 'distance'
/** By day, and within it by category ("kilometres" for mileage). */
type ByDayAndCategory<T> = Record<string, Record<string, T>>

interface CategoryTotals {
  totalAmount: number
  /** What the employee gets back: the sum, or the limit of the category. */
  payableAmount: number
  totalPayableAmount: number
}

/** Cancelled expenses count in no total. */
export const isValidExpense = ({ status_id }: Expense): boolean => status_id !== globalConfig.tickets.status.cancelado

/** Whether the employee gets it back. */
export function isPayableExpense({ payable, payment_method_id }: Expense): boolean {
  if (payable != null) return payable
  const method = payment_method_id ? getPaymentMethodById(payment_method_id) : undefined
  return method?.is_payable ?? true
}

const sum = (expenses: Expense[], field: AmountField) =>
  expenses.reduce((total, expense) => total + (Number(expense[field]) || 0), 0)

export const getExpensesTotalAmount = (expenses: Expense[], field: AmountField = 'amount'): number =>
  sum(expenses.filter(isValidExpense), field)

const isPaidBack = (expense: Expense) => isValidExpense(expense) && isPayableExpense(expense)

const getExpensesTotalPayableAmount = (expenses: Expense[], field: AmountField = 'amount'): number =>
  sum(expenses.filter(isPaidBack), field)

/**
 * A category with a limit pays no more than that a day, or always that much; but nothing without an expense. Of what was
 * returned it takes back as much as it would have paid.
 */
function withLimit(total: number, expenses: Expense[], category: Category | undefined): number {
  const limit = category?.tariffs?.[0]?.pivot
  if (limit?.max_amount == null || !expenses.some(isPaidBack)) return total
  if (Math.abs(total) < Math.abs(limit.max_amount) && limit.pay_max !== 1) return total
  return total < 0 ? -Math.abs(limit.max_amount) : limit.max_amount
}

const categoryOf = ({ type_id, category_id }: Expense) =>
  type_id === globalConfig.tickets.types.km ? 'kilometres' : category_id

export const groupByDayAndCategory = (expenses: Expense[]): ByDayAndCategory<Expense[]> =>
  mapValues(daysOf(expenses), (ofDay) => groupBy(ofDay, categoryOf))

export function getTotalsByDayAndCategory(
  expenses: ByDayAndCategory<Expense[]>,
  categories: Category[],
): ByDayAndCategory<CategoryTotals> {
  const totals = (key: string, ofCategory: Expense[]): CategoryTotals => {
    const category = modules.categoryRepository.findCategory(Number.parseInt(key, 10), categories)
    const totalPayableAmount = getExpensesTotalPayableAmount(ofCategory)
    return {
      totalAmount: getExpensesTotalAmount(ofCategory),
      payableAmount: withLimit(totalPayableAmount, ofCategory, category),
      totalPayableAmount,
    }
  }
  return mapValues(expenses, (ofDay) => mapValues(ofDay, (ofCategory, key) => totals(key, ofCategory)))
}

/** What the employee gets back for all of them, as text with at least two decimals. */
export function getTotalPayableAmount(expenses: Expense[], categories: Category[]): string {
  const byDay = getTotalsByDayAndCategory(groupByDayAndCategory(expenses), categories)
  const totals = Object.values(byDay).flatMap((ofDay) => Object.values(ofDay))
  return fillDecimals(
    totals.reduce((total, { payableAmount }) => total + payableAmount, 0),
    2,
    ',',
  )
}
