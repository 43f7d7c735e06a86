import { beforeEach, expect, test } from 'vitest'
import type { Report } from '../../core/records/report'
import { type Modules, register } from '../../core/registry'
import { expenseModel } from '../../core/state_models'
import { chooseReport } from './report_of_form'

beforeEach(() => {
  expenseModel.resetData()
  const findReportStatus = (id: number) => ({ id, name: '', type_id: id })
  register('workflows', { findReportStatus } as unknown as Modules['workflows'])
})

const reports = [
  { _id: 'open', status_id: 0 },
  { _id: 'sent', status_id: 1 },
] as Report[]

test.each([
  ['open', 'new', 'open'],
  ['sent', 'new', null],
  ['sent', 'stored', 'sent'],
  // A payment that still lacks its picture begins with what its user has chosen the last time.
  ['open', 'incomplete', 'open'],
  ['sent', 'incomplete', 'lost'],
  // Not on the phone.
  ['lost', 'new', null],
  ['lost', 'stored', 'lost'],
])('with the report "%s", an expense that is %s is drawn in %s', (report_id, kind, expected) => {
  const stored = { new: undefined, stored: report_id, incomplete: 'lost' }[kind]
  const choose = () => chooseReport({ report_id }, stored, reports, kind !== 'stored').report_id
  expect(choose()).toBe(expected)
  // Taken away by the user.
  expenseModel.setData(null, 'selected_report')
  expect(choose()).toBe(null)
})
