import { expect, test } from 'vitest'
import type { Filter } from '../core/files/lists'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import { applyFilters } from './filters'

const expenses = [
  { _id: 'km', type_id: 2, category_id: 0, date: '2024-03-31 23:59:59', amount: 40 },
  { _id: 'taxi', type_id: 0, category_id: 4, date: '2024-03-01 00:00:00', amount: 12, report_id: '7' },
  { _id: 'hotel', type_id: 1, category_id: 5, date: '2024-04-01 00:00:00', amount: 120, report_id: '8' },
  { _id: 'cancelled', type_id: 0, category_id: 0, date: '2024-03-10 10:00:00', amount: 9, status_id: 3 },
] as Expense[]
const reports = [
  { _id: '7', status_id: 1 },
  { _id: '8', status_id: 4 },
] as Report[]

test.each<[what: string, filters: Filter[], left: string[]]>([
  ['nothing', [], ['km', 'taxi', 'hotel', 'cancelled']],
  [
    'whole days of a range',
    [{ name: 'date', value: { from: '2024-03-01', to: '2024-03-31' } }],
    ['km', 'taxi', 'cancelled'],
  ],
  ['category 0 alone, which mileage carries too', [{ name: 'category', value: [0] }], ['cancelled']],
  ['the statuses that reports have now', [{ name: 'reportStatus', statusIds: [4] }], ['hotel']],
  ['a status that no report has', [{ name: 'reportStatus', statusIds: [9] }], []],
  [
    'every one of several',
    [
      { name: 'type', value: [0, 1] },
      { name: 'amount', value: { from: 10 } },
    ],
    ['taxi', 'hotel'],
  ],
])('filters by %s', (_what, filters, left) => {
  expect(applyFilters(expenses, filters, reports).map(({ _id }) => _id)).toEqual(left)
})
