/*
 * Checks which other expenses of a day count as like the one on a form, by category or by type.
 * One list serves all cases, and most of its entries differ from the form in one respect, so a
 * wrong result points to the rule that failed.
 */
import { expect, test } from 'vitest'
import type { Expense } from '../core/records/expense'
import * as sameDay from './same_day'

test('other expenses of the day are counted by what makes them alike', () => {
  const spent = (_id: string, more: Partial<Expense> = {}) =>
    ({ _id, user_id: 1, company_id: 11, date: '2024-03-05 23:59:00', type_id: 0, category_id: 2, ...more }) as Expense
  const expenses = [
    spent('itself'),
    spent('same'),
    spent('invoice', { type_id: 1 }),
    spent('other category', { category_id: 3 }),
    spent('mileage', { type_id: 2 }),
    spent('next day', { date: '2024-03-06 00:01:00' }),
    spent('somebody else', { user_id: 2 }),
    spent('allowance', { type_id: 4 }),
  ]
  // The ids are texts and the hour differs: neither may keep an expense from matching.
  const form = { user_id: '1', company_id: '11', date: '2024-03-05 08:00:00', type_id: 0, category_id: '2' }
  const found = (count: (typeof sameDay)[keyof typeof sameDay], element: sameDay.Counted = form) =>
    count(expenses, 'itself', element, [0, 1, 2]).map(({ _id }) => _id)
  // The invoice counts although its type differs; mileage doesn't, although its category is the
  // same.
  expect(found(sameDay.getSameCategoryAndDayExpensesCount)).toEqual(['same', 'invoice'])
  expect(found(sameDay.getSameEntityAndDayExpensesCount)).toEqual(['same', 'other category'])
  expect(found(sameDay.getSameCategoryAndDayExpensesCount, { ...form, type_id: 2 })).toEqual(['mileage'])
  // Without a list of valid types nothing counts.
  expect(sameDay.getSameEntityAndDayExpensesCount(expenses, 'itself', form)).toEqual([])
})
