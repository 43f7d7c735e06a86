import { beforeAll, beforeEach, expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { startSession } from '../../test/session'
import { file_manager } from '../core/files/file_manager'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { initialize } from '../navigation/events'
import { readForm } from '../navigation/forms'
import { isPageInPageShowing, pageInPage } from '../navigation/panels'
import { currentPage, part } from '../ui/page'
import { renderTemplate } from '../ui/templates'
import '../navigation'
import '../session'
import '../expenses'
import '../fields'
import '.'
import './shared'
import '../fields/shared'
import '../expenses/shared'

const works = { id: 3, name: 'Works', code: '101', active: true }
const sales = { id: 4, name: 'Sales', active: true }
const closed = { id: 5, name: 'Closed', active: false }

function logIn(settings: object = {}): void {
  const departments = [7, 8].map((id) => ({
    id,
    name: `Group ${id}`,
    company_id: 11,
    role: [{ permissions: [{ on_v2: 'expenses', destroy: id === 8 }] }],
  }))
  const company = { id: 11, license: { features: [{ id: 56 }] }, settings: { settings: { app: settings } } }
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [company], departments }, 'current_user')
}

beforeAll(async () => {
  await loadTemplates()
  initialize()
  startSession()
  await file_manager.initialize()
  await file_manager.writeJSONInFile('cost-centers', [works, sales, closed], null)
})

beforeEach(() => {
  drawPage()
  logIn()
  expenseModel.resetData()
})

function draw(place: HTMLElement, template: string, data: object = {}, more = ''): HTMLElement {
  place.innerHTML = `<form data-form="ticket_data">${renderTemplate(template, data)}${more}</form>`
  return place.querySelector('form')!
}

const offered = () => [...document.querySelectorAll<HTMLElement>('.selector-option')]
const names = () => offered().map((row) => row.textContent?.trim())

async function open(form: HTMLElement): Promise<void> {
  form.querySelector<HTMLElement>('.field-choice')?.click()
  await expect.poll(names).not.toEqual([])
}

const take = (name: string) =>
  offered()
    .find((row) => row.textContent?.includes(name))
    ?.click()

test('a cost center is chosen, kept over a redraw, and taken back', async () => {
  const form = draw(currentPage(), 'cost_center_selector', { stateClass: 'expenseModel' })
  await open(form)
  expect(names()).toEqual(['101 - Works', 'Sales'])
  take('Works')
  await expect.poll(isPageInPageShowing).toBe(false)
  expect(readForm(form).record).toEqual({ cost_center_id: '3' })

  const stored = expenseModel.getData('selected_cost_center')
  const again = draw(currentPage(), 'cost_center_selector', { stateClass: 'expenseModel', ...stored })
  expect(again.textContent).toContain('101 - Works')
  again.querySelector<HTMLElement>('.js-empty-choice')?.click()
  await expect.poll(() => readForm(again).record.cost_center_id).toBe('')
  expect(expenseModel.getData('selected_cost_center')).toBeNull()
})

test('a form in the sheet opens its list above, and changes nothing in the form below', async () => {
  const below = draw(currentPage(), 'cost_center_selector', { ...sales, stateClass: 'expenseModel' })
  const above = draw(part('.page-in-page'), 'cost_center_selector')
  await pageInPage('show')
  await open(above)
  take('Works')
  expect([readForm(below).record, readForm(above).record]).toEqual([{ cost_center_id: '4' }, { cost_center_id: '3' }])
  expect(expenseModel.getData()).toEqual({})
  expect(isPageInPageShowing()).toBe(true)
})

test('an expense stays in the group of its report where reports have permissions of their own', async () => {
  const report = '<input name="report_id" type="hidden" data-report-department-id="8">'
  const form = draw(currentPage(), 'department_selector', {}, report)
  await open(form)
  expect(offered().map((row) => row.matches(':disabled'))).toEqual([true, false])
  take('Group 8')
  expect(readForm(form).record.department_id).toBe('8')
})

test('a stored record stays in a group that its user has left, where a new one has none', async () => {
  const groupOf = async (record: object) =>
    (await modules.dynamicFieldsController.getRecordFormData(3, { department_id: 9, ...record })).selected_department
  expect([await groupOf({ _id: 'r1' }), await groupOf({})]).toEqual([{ id: 9 }, undefined])
})

test('an expense can be deleted only in the groups where its user may', async () => {
  const form = draw(currentPage(), 'department_selector', {}, '<div id="delete-expense-buttons"></div>')
  const isDeletable = () => !form.querySelector('#delete-expense-buttons')?.matches('.display-n')
  for (const [name, expected] of [
    ['Group 7', false],
    ['Group 8', true],
  ] as const) {
    await open(form)
    take(name)
    await expect.poll(isDeletable).toBe(expected)
  }
})

test.each([
  ['fills an empty field', undefined, false, '3'],
  ['replaces what was chosen', sales, undefined, '3'],
  ['leaves what was chosen where the company wants that', sales, false, '4'],
])("a report's cost center %s", (_, chosen, use_report_ceco, expected) => {
  logIn({ use_report_ceco })
  const form = draw(currentPage(), 'cost_center_selector', chosen)
  modules.costCenterController.takeOverReportCostCenter(form, works)
  expect(readForm(form).record.cost_center_id).toBe(expected)
})
