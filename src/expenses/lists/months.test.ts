import { expect, test } from 'vitest'
import type { Expense } from '../../core/records/expense'
import { daysOfMonth, monthsOf } from './months'

const expense = (_id: string, date?: string | null, created_at?: string) => ({ _id, date, created_at }) as Expense

const list = [
  // Records without a date lead the file, whatever their age.
  expense('undated', null, '2022-12-31 23:59:59'),
  expense('late', '2024-03-31 23:59:59'),
  expense('noon', '2024-03-05 12:00:00'),
  expense('morning', '2024-03-05 09:00:00'),
  expense('undated-march', '', '2024-03-20 10:00:00'),
  expense('april', '2024-04-01 00:00:00'),
]

test('months run from the oldest to the newest, whatever leads the list', () => {
  expect(monthsOf(list)).toEqual(['2022-12', '2024-03', '2024-04'])
  expect(monthsOf([])).toEqual([])
  expect(monthsOf([expense('timeless')])).toEqual([new Date().toISOString().slice(0, 7)])
})

test('a month holds the days from its first to its last, newest first', () => {
  const days = daysOfMonth(list, '2024-03')
  expect(Object.entries(days).map(([day, expenses]) => [day, ...expenses.map(({ _id }) => _id)])).toEqual([
    ['2024-03-31', 'late'],
    ['2024-03-20', 'undated-march'],
    ['2024-03-05', 'noon', 'morning'],
  ])
})
