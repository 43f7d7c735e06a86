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
  ['open', true, 'open'],
  ['sent', true, null],
  ['sent', false, 'sent'],
  // Not on the phone.
  ['lost', true, null],
  ['lost', false, 'lost'],
])('an expense of report "%s" (new: %s) is drawn in %s', (report_id, isNew, expected) => {
  expect(chooseReport({ report_id }, reports, isNew).report_id).toBe(expected)
  // Taken away by the user.
  expenseModel.setData({}, 'selected_report')
  expect(chooseReport({ report_id }, reports, isNew).report_id).toBe(null)
})
