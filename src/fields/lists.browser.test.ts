import { beforeAll, beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { until } from '../../test/api'
import { anybody, customValues, drawCustomFields } from '../../test/custom_fields'
import { drawPage, loadTemplates } from '../../test/page'
import { startSession } from '../../test/session'
import { file_manager } from '../core/files/file_manager'
import type { Expense } from '../core/records/expense'
import type { CustomField, ExternalListItem } from '../core/records/field'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { initialize } from '../navigation/events'
import { readForm } from '../navigation/forms'
import { isPageInPageShowing, pageInPage } from '../navigation/panels'
import { stepBack, watchForms } from '../navigation/typed_forms'
import { currentPage, part } from '../ui/page'
import { limitList, listInputIn } from './list_field'
import '../navigation'
import '../session'
import '.'
import './shared'

const item = (id: number, field: string, label: string, active = true): ExternalListItem => ({
  id,
  field,
  label,
  value: `v${id}`,
  active,
  created_at: '',
})
const chosen = (id: number, label: string) => ({ id, label, value: `v${id}` })

const items = [
  ...Array.from({ length: 5000 }, (_, index) => item(index + 1, 'site', `Site ${index + 1}`)),
  item(6001, 'tools', 'Hammer <b>'),
  item(6002, 'tools', 'Énergy saw'),
  item(6003, 'tools', 'Ladder'),
  item(6004, 'tools', 'Lost drill', false),
]

const site: CustomField = { key: 'site', field_type: 'external_list', search: true, custom: true }
const tools: CustomField = { key: 'tools', field_type: 'external_list', multiple: true, custom: true, min: 1, max: 2 }
const crew: CustomField = {
  key: 'crew',
  field_type: 'dynamic_list',
  max: 3,
  fields: [
    { key: 'name', label: { es: 'Name' }, mandatory: true },
    { key: 'time', label: { es: 'Hour' } },
    { key: 'date', label: { es: 'Day' } },
  ],
}

beforeAll(async () => {
  await loadTemplates()
  initialize()
  watchForms()
  startSession()
  const texts = {
    'lang-ok': 'Ok',
    'lang-search-named': 'Search {label}',
    'lang-select-named': 'Select {label}',
    'lang-see-selected': 'See',
    'lang-add-named': 'Add {label}',
    'lang-dynamic-field-see': 'See',
    'lang-dynamic-field-add': 'Add',
    'lang-add-manual-route': 'Add manually',
    'lang-delete': 'Delete',
    'lang-clear-named': 'Clear {label}',
    'lang-dynamic-field-max-validation': 'At most ',
    'lang-dynamic-field-min-validation': 'At least ',
    'lang-fill-mandatory-fields': 'Fill it in',
  }
  const dictionary = Object.entries(texts).map(([key, value]) => ({ key, value }))
  saveJSONInLocalStorage(dictionary, 'dictionary')
  saveJSONInLocalStorage({ id: 1, role: { id: 5 }, active_company: 9, companies: [{ id: 9 }] }, 'current_user')
  await file_manager.initialize()
  await file_manager.writeJSONInFile('external-list-data', items, null)
})

beforeEach(() => {
  drawPage()
  expenseModel.resetData()
})

const button = (name: string) => page.getByRole('button', { name, exact: true })
const option = (name: string) => page.getByRole('option', { name, exact: true })
const rows = () => [...document.querySelectorAll('[role="option"]')].map((row) => row.textContent?.trim())
const ticked = () =>
  [...document.querySelectorAll('[role="option"][aria-checked="true"]')].map((row) => row.textContent?.trim())
const closed = () => until(() => !isPageInPageShowing())

test('one of thousands is found by keys alone, kept over a redraw, and stays removed', async () => {
  const stored = { custom_fields: { site: [chosen(7, 'Site 7')] } }
  const form = drawCustomFields(currentPage(), [site], stored)
  await button('Site 7').click()
  await expect.poll(() => rows().length).toBeGreaterThan(10)
  expect(ticked()).toEqual(['Site 7'])
  const area = document.querySelector('.selector-options')!
  await expect
    .poll(() => {
      area.scrollBy(0, 2000)
      return rows()
    })
    .toContain('Site 400')
  expect(rows().length).toBeLessThan(200)
  area.scrollTo(0, 0)
  await expect.poll(() => rows()[0]).toBe('Site 1')

  await page.getByLabelText('Search site').fill('SITE 4999')
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await closed()
  expect(customValues(form)).toEqual({ site: [chosen(4999, 'Site 4999')] })

  const again = drawCustomFields(currentPage(), [site], stored)
  expect(customValues(again)).toEqual({ site: [chosen(4999, 'Site 4999')] })
  await button('Clear site').click()
  await expect.element(button('Select site')).toBeVisible()
  expect(customValues(drawCustomFields(currentPage(), [site], stored))).toEqual({ site: [] })
})

test('a text in the place of a list shows only where it is stored: a default that no list has is not chosen', async () => {
  const record = { _id: 'e1', custom_fields: { site: 'Old site' } }
  const permissions = anybody({ mandatory: true })
  const form = drawCustomFields(currentPage(), [{ ...site, permissions }], record)
  await expect.element(button('Select site')).toBeVisible()
  expect(readForm(form).problem).toBe('lang-fill-mandatory-fields')
  expenseModel.setData(record as unknown as Expense, 'current_expense_from_json')
  drawCustomFields(currentPage(), [site], record)
  await expect.element(button('Old site')).toBeVisible()
})

test('several and typed values survive the search, their limits and another opening', async () => {
  const gone = chosen(6004, 'Lost drill')
  const form = drawCustomFields(currentPage(), [tools], { custom_fields: { tools: [gone] } })
  await button('See tools 1').click()
  await option('Énergy saw').click()
  await page.getByLabelText('Search tools').fill('Rope & <i>knots</i>')
  expect(rows()).toEqual([])
  await button('Add manually').click()
  expect(ticked()).toEqual(['Rope & <i>knots</i>', 'Lost drill', 'Énergy saw'])
  await button('Ok').click()
  await expect.element(page.getByText('At most 2')).toBeVisible()
  await option('Lost drill').click()
  await button('Ok').click()
  await closed()
  const entered = customValues(form).tools
  const typed = {
    id: expect.stringMatching(/^custom-\d+$/),
    label: 'Rope & <i>knots</i>',
    value: 'Rope & <i>knots</i>',
  }
  expect(entered).toEqual([chosen(6002, 'Énergy saw'), typed])

  await button('See tools 2').click()
  await expect.poll(ticked).toEqual(['Rope & <i>knots</i>', 'Énergy saw'])
  await button('Ok').click()
  await closed()
  expect(customValues(form).tools).toEqual(entered)
})

test('a form in the sheet opens its lists above, and leaves the expense beneath alone', async () => {
  const below = drawCustomFields(currentPage(), [site, crew])
  const above = drawCustomFields(part('.page-in-page'), [site, crew], {}, { stateClass: undefined, stateful: false })
  await pageInPage('show')
  const inSheet = (name: string) => page.elementLocator(above).getByRole('button', { name, exact: true })
  await inSheet('Select site').click()
  await option('Site 2').click()
  await expect.element(inSheet('Site 2')).toBeVisible()
  await inSheet('Add crew').click()
  await page.getByLabelText('Name *').fill('Ana')
  // Above the form there is no place for a question: only "Cancel" gives the lines up.
  expect(stepBack()).toBe(true)
  await button('Ok').click()
  await expect.element(inSheet('See crew 1')).toBeVisible()
  expect(customValues(above)).toEqual({ site: [chosen(2, 'Site 2')], crew: [{ name: 'Ana', date: '' }] })
  expect(customValues(below)).toEqual({ site: '', crew: '' })
  expect(expenseModel.getData()).toEqual({})
  expect(isPageInPageShowing()).toBe(true)
})

test.each([
  ['low', undefined, 5000],
  ['mid', [], 0],
  ['strict', ['v3', 'v5'], 2],
] as const)(
  'a leading field with %s dependency and the values %j leaves %d items',
  async (dependency, values, count) => {
    const form = drawCustomFields(currentPage(), [site])
    limitList(listInputIn(form, 'custom_fields.site')!, { values: values && [...values], dependency })
    await button('Select site').click()
    await expect.poll(() => document.querySelector('.selector-options')?.childElementCount).toBeGreaterThan(0)
    expect(Number(document.querySelector('[role="option"]')?.ariaSetSize ?? 0)).toBe(count)
    expect(button('Add manually').elements()).toHaveLength(dependency === 'strict' ? 0 : 1)
    await pageInPage('hide')
  },
)

test('locked lists can be looked at where they hold several values, and nothing more', async () => {
  const permissions = anybody({ edit: false })
  const custom_fields = {
    site: [chosen(7, 'Site 7')],
    tools: [chosen(6003, 'Ladder')],
    crew: [{ name: 'Ana', date: '' }],
  }
  const locked = [site, tools, crew].map((field) => ({ ...field, permissions }))
  const form = drawCustomFields(currentPage(), locked, { id: 1, custom_fields })
  expect([...form.querySelectorAll('button')].map((each) => each.textContent?.trim())).toEqual([
    'See tools 1',
    'See crew 1',
  ])
  await button('See tools 1').click()
  await expect.poll(rows).toContain('Hammer <b>')
  for (const row of document.querySelectorAll<HTMLElement>('[role="option"]')) row.click()
  expect(ticked()).toEqual(['Ladder'])
  expect([button('Ok'), button('Add manually')].flatMap((each) => each.elements())).toEqual([])
  await pageInPage('hide')
  await button('See crew 1').click()
  await expect.element(page.getByLabelText('Name *')).toBeDisabled()
  await pageInPage('hide')
  expect(customValues(form)).toEqual(custom_fields)
})

test('lines are added, filled, removed, and kept as they were by an OK without a change', async () => {
  const custom_fields = { crew: [{ trade: 'of a dropped column', name: 'Ana "A"', date: '2024-03-01 10:30' }] }
  const form = drawCustomFields(currentPage(), [{ ...crew, permissions: anybody({ mandatory: true }) }], {
    custom_fields,
  })
  await button('See crew 1').click()
  await expect.element(page.getByLabelText('Hour')).toHaveValue('10:30')
  await expect.element(button('Delete crew 1')).toBeDisabled()
  await button('Ok').click()
  await closed()
  expect(customValues(form)).toEqual(custom_fields)

  await button('See crew 1').click()
  await button('Add crew').click()
  await button('Add crew').click()
  await expect.element(page.getByRole('button', { name: /Add crew$/ })).toBeDisabled()
  await button('Ok').click()
  await expect.element(page.getByText('Fill it in')).toBeVisible()
  await button('Delete crew 2').click()
  await page.getByLabelText('Name *').nth(1).fill('Luis')
  await button('Ok').click()
  await closed()
  expect(customValues(form)).toEqual({ crew: [...custom_fields.crew, { name: 'Luis', date: '' }] })
  expect(readForm(form).problem).toBeUndefined()
})
