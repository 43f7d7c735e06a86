import { expect, test } from 'vitest'
import { arrivedNotification } from './arrived'

const expense = { _id: 'e1', date: '2026-03-01 10:00:00', alerts: [{ id: 1 }] }
const message = (data?: unknown) => ({ id: 7, title: 'Payment', data })

const withoutExpense = (malformed: unknown): [string, unknown, unknown] => [
  'without its expense',
  message({ expense: malformed, expense_id: 'e1' }),
  message({ expense_id: 'e1' }),
]

test.each<[string, unknown, unknown]>([
  ['as it is', message({ expense, expense_id: 'e1' }), message({ expense, expense_id: 'e1' })],
  ['without data', message(null), { id: 7, title: 'Payment' }],
  ['without marks', { ...message(null), deletedAt: '2026-03-01 10:00:00', unsync: true }, { id: 7, title: 'Payment' }],
  withoutExpense('e1'),
  withoutExpense({ ...expense, _id: undefined }),
  withoutExpense({ ...expense, date: 5 }),
  withoutExpense({ ...expense, alerts: [null] }),
  ['not at all', { title: 'Payment' }, undefined],
  ['not at all', null, undefined],
])('a message is taken %s: %j', (_how, given, taken) => {
  expect(arrivedNotification(given)).toEqual(taken)
})
