import { expect, test } from 'vitest'
import { groupBy } from './lists'

const expenses = [
  { _id: 'localId_1', type_id: 0, category_id: '3', date: '2024-03-05 10:00:00', amount: 10, unsync: true },
  { _id: '2', type_id: 2, category_id: 0, date: '2024-03-01 00:00:00', amount: '9.50', report_id: 7 },
  { _id: '3', type_id: 1, category_id: 0, mov_date: '2024-02-29 23:59:59', amount: 100, report_id: 0 },
  { _id: '4', type_id: 4, category_id: 1, created_at: '2024-03-31 08:00:00', report_id: '8', cif: 'B1' },
]

test.each([
  ['day', { '2024-03-05': 1, '2024-03-01': 1, undefined: 1, '2024-03-31': 1 }],
  ['month', { '2024-03': 3, undefined: 1 }],
  ['year', { 2024: 2, undefined: 2 }],
  ['type', { 0: 1, 1: 1, 2: 1, 4: 1 }],
  ['category', { 0: 1, 1: 1, 3: 1, kilometres: 1 }],
  ['colour', {}],
])('groups by %s', (grouping, expected) => {
  const groups = groupBy(expenses, grouping)
  expect(Object.fromEntries(Object.entries(groups).map(([key, members]) => [key, members.length]))).toEqual(expected)
})

test('grouping by payment method takes mileage and allowances out of the list', () => {
  const list = [...expenses]
  expect(Object.keys(groupBy(list, 'payment_method'))).toEqual(['undefined'])
  expect(list.map(({ _id }) => _id)).toEqual(['localId_1', '3'])
})
