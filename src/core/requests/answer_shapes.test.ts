import { expect, test } from 'vitest'
import { apiPath } from '../config/global'
import { readAnswer } from './answer_shapes'

const read = (path: string, data: unknown, method = 'GET') =>
  readAnswer(method, `https://api.test${path}?paginate=false`, { status: 'ok', data }).data

test.each<[string, string, unknown, unknown]>([
  [
    'numbers as text, in the record and in those that it holds',
    apiPath('report'),
    [{ _id: 'r1', status_id: '2', expenses: [{ _id: 'e1', type_id: '0', amount: '18.00', category_id: null }] }],
    [{ _id: 'r1', status_id: 2, expenses: [{ _id: 'e1', type_id: 0, amount: 18, category_id: null }] }],
  ],
  [
    'text that only looks like a number',
    apiPath('ticket'),
    [{ _id: '7', report_id: '12', ticket_num: '0042', rate: '1.0700', custom_fields: { project: '5' } }],
    [{ _id: '7', report_id: '12', ticket_num: '0042', rate: '1.0700', custom_fields: { project: '5' } }],
  ],
  [
    'dates in other forms',
    apiPath('ticket'),
    [
      { _id: 'a', date: '2026-12-30T23:30:00.000000Z' },
      { _id: 'b', date: '2026-12-30' },
      { _id: 'c', date: null },
    ],
    [
      { _id: 'a', date: '2026-12-30 23:30:00' },
      { _id: 'b', date: '2026-12-30 00:00:00' },
      { _id: 'c', date: null },
    ],
  ],
  [
    'records without an id, and none',
    apiPath('ticket'),
    [null, { _id: null }, { _id: null, id: 'e1' }, { _id: 'e2' }],
    [{ _id: 'e1', id: 'e1' }, { _id: 'e2' }],
  ],
  [
    'records of another kind below one of its own, which have no ids',
    apiPath('report', 'r1', 'comments'),
    [null, { comment: 'Thanks' }],
    [{ comment: 'Thanks' }],
  ],
  [
    'lists inside a record that are missing, null or numbered',
    apiPath('workflow'),
    { 0: { id: 1 }, 1: { id: 2, phases: null }, 2: { id: 3, phases: { 4: { status_id: '1', transitions: [] } } } },
    [
      { id: 1, phases: [] },
      { id: 2, phases: [] },
      { id: 3, phases: [{ status_id: 1, transitions: [] }] },
    ],
  ],
  [
    'null for a payment that nobody has exchanged',
    apiPath('movements'),
    [{ _id: 'm1', mov_date: '', currency_conversion: null }],
    [{ _id: 'm1', mov_date: '', currency_conversion: null }],
  ],
  ['null in place of a list', apiPath('report_status'), null, null],
  ['a single record', apiPath('report', 'r1'), { _id: 'r1', alerts: null }, { _id: 'r1', alerts: [] }],
  ["one's own profile", apiPath('me'), { id: '7', companies: null }, { id: 7, companies: [] }],
  ['another part that begins with the same word', apiPath('last_sync'), { is_sync: true }, { is_sync: true }],
])('the service may write %s', (_, path, data, expected) => {
  expect(read(path, data)).toEqual(expected)
})

test('what holds no records stays as it is', () => {
  const file = new Blob(['a report'])
  expect(readAnswer('POST', `https://api.test${apiPath('report', 'r1', 'pdf')}`, file)).toBe(file)
  expect(read(apiPath('users', 7, 'actions', 'has-permission'), false)).toBe(false)
})
