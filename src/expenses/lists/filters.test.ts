import { expect, test } from 'vitest'
import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'
import { type Filter, filterBy, withReports } from './filters'

const expenses = [
  { _id: 'localId_1', type_id: 0, category_id: '3', date: '2024-03-05 10:00:00', amount: 10, unsync: true },
  { _id: '2', type_id: 2, category_id: 0, date: '2024-03-01 00:00:00', amount: '9.50', report_id: 7 },
  { _id: '3', type_id: 1, category_id: 0, mov_date: '2024-02-29 23:59:59', amount: 100, report_id: 0 },
  { _id: '4', type_id: 4, category_id: 1, created_at: '2024-03-31 08:00:00', report_id: '8', cif: 'B1' },
] as unknown as Expense[]
const reports = [
  { _id: '7', status_id: 1 },
  { _id: '8', status_id: 4 },
] as Report[]

test.each<[what: string, filters: Filter[], kept: string]>([
  ['no filters', [], '1234'],
  ['an unknown filter', [{ name: 'colour', value: 1 }], '1234'],
  ['types, exactly', [{ name: 'type', value: [0, '1'] }], '1'],
  ['a value that is no list', [{ name: 'type', value: 0 }], ''],
  ['categories as numbers or texts', [{ name: 'category', value: [3, '1'] }], '14'],
  ['category 0, which mileage carries too', [{ name: 'category', value: [0] }], '3'],
  ['category 0 beside others', [{ name: 'category', value: [0, 3] }], '13'],
  ['reports as numbers or texts', [{ name: 'reportStatus', value: ['7', 8] }], '24'],
  ['report 0, which is none', [{ name: 'reportStatus', value: [0] }], ''],
  ['the statuses that reports have now', [{ name: 'reportStatus', value: ['7'], statusIds: [4] }], '4'],
  ['a status that no report has', [{ name: 'reportStatus', statusIds: [9] }], ''],
  ['no report', [{ name: 'noReport' }], '13'],
  ['whole days of a range', [{ name: 'date', value: { from: '2024-03-01', to: '2024-03-31' } }], '124'],
  ['a month', [{ name: 'date', value: { from: '2024-03-01', to_strict: '2024-04-01' } }], '124'],
  ['from goes before from_strict', [{ name: 'date', value: { from: '2024-03-01', from_strict: '2024-03-31' } }], '124'],
  ['strictly after', [{ name: 'date', value: { from_strict: '2024-03-01' } }], '14'],
  ['up to a day', [{ name: 'date', value: { to: '2024-03-01' } }], '23'],
  ['before a day', [{ name: 'date', value: { to_strict: '2024-03-01' } }], '3'],
  ['amounts; none excludes nothing', [{ name: 'amount', value: { from: '9.5', to: 10 } }], '124'],
  ['not on the server yet', [{ name: 'unsync' }], '1'],
  ['on the server', [{ name: 'sync' }], '234'],
  ['made here', [{ name: 'local_id' }], '1'],
  ['one after another', [{ name: 'noReport' }, { name: 'type', value: [1, 2] }], '3'],
])('filters by %s', (_what, filters, kept) => {
  expect(filterBy(expenses, withReports(filters, reports)).map(({ _id }) => _id.at(-1))).toEqual([...kept])
})
