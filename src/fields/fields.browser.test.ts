import { beforeAll, beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { anybody, drawCustomFields, label, customValues as values } from '../../test/custom_fields'
import { drawPage, loadTemplates } from '../../test/page'
import type { CustomField } from '../core/records/field'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { initialize } from '../navigation/events'
import { readForm } from '../navigation/forms'
import { currentPage } from '../ui/page'
import '../navigation'
import '.'
import './shared'

beforeAll(async () => {
  await loadTemplates()
  initialize()
  saveJSONInLocalStorage({ role: { id: 5 }, active_company: 9, companies: [{ id: 9 }] }, 'current_user')
})

beforeEach(() => expenseModel.resetData())

const options = [
  { value: '1', label: label('One') },
  { value: '2', label: label('Two') },
]

const fields: CustomField[] = [
  { key: 'plate', field_type: 'text' },
  { key: 'reason', field_type: 'textarea' },
  { key: 'people', field_type: 'number', min: 1, max: 10 },
  { key: 'day', field_type: 'date' },
  { key: 'hour', field_type: 'time' },
  { key: 'kind', field_type: 'select', options },
  { key: 'billable', field_type: 'checkbox' },
  { key: 'client', field_type: 'radio', options },
]

function draw(own: CustomField[], data?: object, more?: object): HTMLElement {
  drawPage()
  return drawCustomFields(currentPage(), own, data, more)
}

test('every kind of field keeps what the user enters, also when the form is drawn again', async () => {
  const stored = { custom_fields: { plate: 'old', day: '2023-07-04 10:20:00', hour: '9:5', client: 1 } }
  const form = draw(fields, stored)
  await modules.dynamicFieldsController.loadDateTimePickers(form, stored)
  await userEvent.fill(form.querySelector('#plate')!, '1234 <b> "ABC"')
  await userEvent.fill(form.querySelector('#reason')!, 'Visit')
  await userEvent.fill(form.querySelector('#people')!, '12.345')
  await userEvent.selectOptions(form.querySelector('select')!, '2')
  form.querySelector<HTMLElement>('[role="checkbox"]')?.focus()
  await userEvent.keyboard(' ')
  form.querySelector<HTMLElement>('[role="radio"]')?.focus()
  await userEvent.keyboard('{ArrowDown}')
  const entered = {
    plate: '1234 <b> "ABC"',
    reason: 'Visit',
    people: '10.00',
    day: '2023-07-04',
    hour: '09:05:00',
    kind: '2',
    billable: true,
    client: '2',
  }
  expect(values(form)).toEqual(entered)

  const again = draw(fields, stored)
  await modules.dynamicFieldsController.loadDateTimePickers(again, stored)
  expect(values(again)).toEqual(entered)
})

test('what was chosen in another category counts only where it is offered', () => {
  const choices = ['select', 'radio'].map((type) => ({ key: type, field_type: type as 'select' | 'radio', options }))
  expenseModel.setData({ select: '3', radio: '3' }, 'custom_fields')
  expect(values(draw(choices))).toEqual({ select: '1', radio: '' })
  const stored = { select: 'retired', radio: '2' }
  const form = draw(choices, { custom_fields: stored })
  expect(values(form)).toEqual(stored)
  expect(form.querySelectorAll('[aria-checked="true"]')).toHaveLength(1)
})

test('a stored 0 is a value like any other', () => {
  const custom_fields = { people: 0, client: 0 }
  const none = { value: '0', label: label('None') }
  const form = draw(
    [
      { key: 'people', field_type: 'number' },
      { key: 'client', field_type: 'radio', options: [none, ...options] },
    ],
    { custom_fields },
  )
  expect(values(form)).toEqual({ people: '0', client: '0' })
})

test('a form without a state shows its own record, not what was entered on an expense beneath', () => {
  expenseModel.setData({ plate: 'of the expense', billable: 'true', client: '1' }, 'custom_fields')
  const form = draw(fields, { custom_fields: { plate: 'own', client: 2 } }, { stateClass: undefined, stateful: false })
  expect(values(form)).toMatchObject({ plate: 'own', billable: false, client: '2' })
  expect(form.querySelectorAll('.checked')).toHaveLength(1)
})

test('what may not be changed is locked, what may not be seen is hidden, and both stay in the form', async () => {
  const custom_fields = { plate: 'seen', kind: '7', billable: true, secret: 'hidden', later: [{ id: 1 }] }
  const readOnly = anybody({ edit: false })
  const form = draw(
    [
      { key: 'plate', field_type: 'text', permissions: readOnly },
      { key: 'kind', field_type: 'select', options, permissions: readOnly },
      { key: 'billable', field_type: 'checkbox', is_deleted: true },
      { key: 'secret', field_type: 'text', permissions: anybody({ show: false, mandatory: true }) },
      { key: 'later', field_type: 'of a newer app' as 'text' },
    ],
    { id: 'e1', custom_fields },
  )
  form.querySelector<HTMLElement>('[role="checkbox"]')?.click()
  expect(values(form)).toEqual(custom_fields)
  const controls = [...form.querySelectorAll<HTMLInputElement>('.field:not(.display-n) > :is(input, select, button)')]
  expect(controls.map(({ disabled }) => disabled)).toEqual([true, true, true])
  expect(form.querySelector('#secret')?.closest('.display-n')).not.toBeNull()
})

test.each([
  ['locked', { permissions: anybody({ edit: false }) }],
  ['deleted', { is_deleted: true }],
])('a stored record takes nothing that it does not hold into %s fields', async (_, more) => {
  const stored = { id: 'e1', custom_fields: { plate: 'seen' } }
  const form = draw(
    fields.map((field) => ({ ...field, ...more })),
    stored,
  )
  await modules.dynamicFieldsController.loadDateTimePickers(form, stored)
  expect(Object.values(values(form)).filter(Boolean)).toEqual(['seen'])
})

test('a field gets what the company has set for it, unless it has been deleted', async () => {
  const set = [
    { key: 'plate', value: '1234' },
    { key: 'old', value: 'A-1', is_deleted: true },
  ]
  const entity = { id: 2, fields: {}, entity_company_fields: [{ fields: set }] }
  const { custom_fields } = await modules.dynamicFieldsController.fillCustomFieldDefaults(
    { custom_fields: {} },
    { entity },
  )
  expect(custom_fields).toEqual({ plate: '1234' })
})

test('an empty mandatory field stops the save; a deleted one or one that nobody sees does not', () => {
  const permissions = anybody({ mandatory: true })
  const form = draw([
    { key: 'plate', field_type: 'text', permissions },
    { key: 'client', field_type: 'radio', options, permissions },
    { key: 'old', field_type: 'text', permissions, is_deleted: true },
    { key: 'secret', field_type: 'text', permissions: anybody({ show: false, mandatory: true }) },
  ])
  expect(readForm(form).problem).toBe('lang-fill-mandatory-fields')
  const marked = [...form.querySelectorAll('.empty, .error-rectangle')]
  expect(marked.map((field) => field.closest('.field')?.querySelector('.field-label')?.textContent)).toEqual([
    'plate *',
    'client *',
  ])
})

test.each([
  [{ min: '1', max: '10' }, '12.345', 10, '10.00'],
  [{ min: '1', max: '10' }, '7.129', 7.129, '7.13'],
  [{ min: '10', max: '5' }, '12', 12, '12.00'],
  [{ max: '0' }, '15', -15, '-15.00'],
  [{ min: '0' }, '-4', 4, '4.00'],
  [{ min: '0', decimals: '0' }, '2.5', 2.5, '3'],
  [{ decimals: '3' }, 'abc', 0, '0.000'],
])('%j makes %s to %d, shown as %s', ({ decimals, ...bounds }: Record<string, string>, typed, value, shown) => {
  const input = Object.assign(document.createElement('input'), { type: 'number', ...bounds })
  if (decimals) input.dataset.decimals = decimals
  expect(modules.dynamicFieldsController.setInputNumberValue(input, typed)).toBe(value)
  expect(input.value).toBe(shown)
})
