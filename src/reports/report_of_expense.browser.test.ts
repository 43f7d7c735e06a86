import { beforeAll, beforeEach, expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { startSession } from '../../test/session'
import { file_manager } from '../core/files/file_manager'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { initialize } from '../navigation/events'
import { readForm } from '../navigation/forms'
import { currentPage } from '../ui/page'
import { renderTemplate } from '../ui/templates'
import { storeReportStatuses } from './workflows'
import '../navigation'
import '../session'
import '../masterdata'
import '../fields'
import '../expenses'
import '.'

const report = (_id: string, more: Partial<Report> = {}) =>
  ({ _id, id: _id, name: `Report ${_id}`, status_id: 1, company_id: 11, ...more }) as Report
const reports = [
  report('open', { cost_center_id: 4, created_at: '2026-05' }),
  report('meals', { limits: { rules: { categories: [5] } }, created_at: '2026-04' }),
  report('sent', { status_id: 2, created_at: '2026-03' }),
]

beforeAll(async () => {
  await loadTemplates()
  initialize()
  startSession()
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [{ id: 11 }] }, 'current_user')
  storeReportStatuses([
    { id: 1, name: 'Open', type_id: 0 },
    { id: 2, name: 'Sent', type_id: 1 },
  ])
  await file_manager.initialize()
  await file_manager.writeJSONInFile('reports', reports, 'created_at')
  await file_manager.writeJSONInFile('cost-centers', [{ id: 4, name: 'Sales', active: true }], null)
})

beforeEach(() => {
  drawPage()
  expenseModel.resetData()
})

const everything = [{ role_id: 0, show: true, edit: true }]

function draw(selected_report?: Report, ticket: Partial<Expense> = { report_id: selected_report?._id }): HTMLElement {
  const entity = { fields: { report_id: { permissions: everything }, cost_center_id: { permissions: everything } } }
  const data = { ticket, selected_report, entity }
  currentPage().innerHTML = `<form data-form="ticket_data">
    <div class="js-expense-data-container" data-category="6"></div><input type="hidden" name="type_id" value="0">
    ${renderTemplate('selected_report', data)}${renderTemplate('cost_center_selector', data)}</form>`
  return currentPage().querySelector('form')!
}

const rows = () => [...document.querySelectorAll<HTMLButtonElement>('.report-choice')]

test('an expense goes into a report that takes it, with its cost center, and out again', async () => {
  const form = draw()
  form.querySelector<HTMLElement>('[data-ruta="selectReport"]')?.click()
  await expect
    .poll(() => rows().map(({ dataset, disabled }) => [dataset.id, disabled]))
    .toEqual([
      ['open', false],
      ['meals', true],
    ])
  rows()[0]?.click()
  await expect.poll(() => readForm(form).record).toMatchObject({ report_id: 'open', cost_center_id: '4' })
  expect(form.textContent).toContain('Report open')
  expect(expenseModel.getData('selected_report')).toEqual(reports[0])
  await expect.poll(() => form.querySelector<HTMLElement>('[name="report_id"]')?.dataset.statusId).toBe('1')

  form.querySelector<HTMLElement>('.js-empty-choice')?.click()
  await expect.poll(() => readForm(form).record).toMatchObject({ report_id: '', cost_center_id: '4' })
})

test('an expense stays in a report that is on its way, or not on the phone', () => {
  const sent = draw(reports[2])
  expect(sent.querySelector('[data-ruta="selectReport"]')).toBeNull()
  expect(readForm(sent).record.report_id).toBe('sent')
  // One that was made offline has come too late for it.
  expect(
    draw(reports[2], { _id: 'localId_1', report_id: 'sent' }).querySelector('[data-ruta="selectReport"]'),
  ).not.toBeNull()
  const elsewhere = draw(undefined, { report_id: 'elsewhere' })
  expect(readForm(elsewhere).record.report_id).toBe('elsewhere')
  // The report may be gone for good.
  elsewhere.querySelector<HTMLElement>('.js-empty-choice:not(.display-n)')?.click()
  expect(readForm(elsewhere).record.report_id).toBe('')
})
