/*
 * Runs the cascade of dependent custom fields in a real browser, from a drawn form to the values
 * it would save. The set-up stores one table of relationships that every test shares, and each
 * test then opens a form, changes a leading field and reads what its followers hold. Values chosen
 * in a test are kept in the expense state as well as in the form, so opening the same record twice
 * within a test shows what survives a redraw. That state is emptied before each test.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { anybody, customValues, drawCustomFields } from '../../test/custom_fields'
import { drawPage, loadTemplates } from '../../test/page'
import { startSession } from '../../test/session'
import { file_manager } from '../core/files/file_manager'
import type { CustomField } from '../core/records/field'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { initialize } from '../navigation/events'
import { readForm } from '../navigation/forms'
import { currentPage } from '../ui/page'
import { groupRelationships } from './field_relationships'
import { fillList, listInputIn } from './list_field'
import '../navigation'
import '../session'
import '.'
import './shared'

const option = (value: string) => ({ value, label: { es: `Label of ${value}` } })

/**
 * `client` and `contract` lead each other, so the definitions hold a cycle that a change must get
 * through without running on for ever. `task` hangs behind `contract`, which makes a chain of
 * three. Only `client` leads strictly; `contract` leads `task` with "mid", which lets typed items
 * stay.
 */
const fields: CustomField[] = [
  {
    key: 'client',
    field_type: 'external_list',
    relationship: ['contract', 'crew'].map((slave) => ({ slave, dependency: 'strict' })),
  },
  { key: 'crew', field_type: 'dynamic_list', fields: [{ key: 'name', label: {} }] },
  {
    key: 'contract',
    field_type: 'external_list',
    relationship: [{ slave: 'task', dependency: 'mid' }, { slave: 'client' }],
  },
  { key: 'task', field_type: 'external_list', multiple: true, custom: true, min: 1 },
  { key: 'zone', field_type: 'select', options: ['N', 'S'].map(option), relationship: [{ slave: 'store' }] },
  { key: 'store', field_type: 'select', options: ['n1', 's1', 's2'].map(option) },
  { key: 'paid', field_type: 'checkbox', relationship: ['order', 'locked', 'day'].map((slave) => ({ slave })) },
  { key: 'order', field_type: 'text', permissions: anybody({ mandatory: true }) },
  { key: 'locked', field_type: 'text', permissions: anybody({ edit: false }) },
  { key: 'day', field_type: 'date' },
  { key: 'people', field_type: 'number', relationship: [{ slave: 'guests' }] },
  { key: 'guests', field_type: 'text' },
]

/**
 * With a slave value, the row names one value that the master leaves to choose: the two rows for
 * zone S together leave s1 and s2. Without one, it names the master value that the slave needs to
 * be open, as "3" in `people` does for `guests`.
 */
const row = (master_field: string, slave_field: string, master_value: string, slave_value: string | null = null) => ({
  entity_id: null,
  master_field,
  slave_field,
  master_value,
  slave_value,
  operation: slave_value ? ('filter' as const) : ('disable' as const),
})

beforeAll(async () => {
  await loadTemplates()
  initialize()
  startSession()
  const company = { id: 9, license: { features: [{ id: 53 }] } }
  // The cascade returns early when the company lacks the feature for relationships, so the user
  // needs an active company with a license before a form is opened.
  saveJSONInLocalStorage({ id: 1, role: { id: 5 }, active_company: 9, companies: [company] }, 'current_user')
  await file_manager.initialize()
  const rows = [
    row('client', 'contract', 'A', 'a1'),
    row('client', 'contract', 'B', 'b1'),
    row('client', 'crew', 'B', 'Luis'),
    row('contract', 'task', 'a1', 'dig'),
    row('contract', 'client', 'a1', 'A'),
    row('zone', 'store', 'N', 'n1'),
    row('zone', 'store', 'S', 's1'),
    row('zone', 'store', 'S', 's2'),
    row('paid', 'order', '1'),
    row('paid', 'locked', '1'),
    row('paid', 'day', '1'),
    row('people', 'guests', '3'),
  ]
  await file_manager.writeJSONInFile('fieldsRelationships', groupRelationships(rows), null, true)
})

// What the state keeps goes before what a record holds, so a choice left from one test would show
// up in the next.
beforeEach(() => {
  drawPage()
  expenseModel.resetData()
})

/**
 * The ids are plain numbers, which marks these as items of a list; a null id or one that begins
 * with "custom-" counts as typed.
 */
const items = (...values: string[]) => values.map((value, id) => ({ id, label: value, value }))

/**
 * The pickers come first because they put the present day into empty fields, and the cascade then
 * empties those that are closed. With `isStored` false the cascade isn't told of the record, so
 * its values get no protection.
 */
async function open(custom_fields: object, isStored = true): Promise<HTMLElement> {
  const record = { id: 1, custom_fields }
  const form = drawCustomFields(currentPage(), fields, record)
  await modules.dynamicFieldsController.loadDateTimePickers(form, record)
  const entity = { id: 2, fields: {}, entity_company_fields: [{ fields }] }
  await modules.dfe.loadEventsToCustomFieldInputs(form, { entity }, isStored ? record : undefined)
  return form
}

/**
 * Fills the field just as the list selector does once the user has chosen, and the change that
 * this sends sets off the cascade.
 */
const choose = (form: HTMLElement, key: string, chosen: object[]) =>
  fillList(listInputIn(form, `custom_fields.${key}`)!, chosen)

test('a record keeps what it holds until its user changes a leading field; then the whole chain follows', async () => {
  const typed = { id: 'custom-1', label: 'Paint', value: 'Paint' }
  // Almost everything here breaks a rule on purpose: "retired" is in no row, and `order`, `locked`
  // and `day` are filled although `paid` is false.
  const stored = {
    ...{ client: items('A'), contract: items('retired'), task: [...items('dig', 'retired'), typed] },
    ...{ crew: [{ name: 'Ana' }], zone: 'N', store: 'retired', paid: false, order: 'PO-1', locked: 'x' },
    ...{ day: '2023-07-04', people: '3.00', guests: 'Ana, Luis' },
  }
  const form = await open(stored)
  expect(customValues(form)).toEqual(stored)

  // a1 leaves only "dig", so the retired task goes. `client` follows too, but keeps A, which a1
  // allows.
  choose(form, 'contract', items('a1'))
  expect(customValues(form).task).toEqual([...items('dig'), typed])
  // B leaves only b1, so a1 goes from `contract`; that change in turn takes "dig" from `task`,
  // while the typed item stays.
  choose(form, 'client', items('B'))
  expect(customValues(form)).toMatchObject({ contract: [], task: [typed] })
  const contract = page.getByRole('group', { name: 'contract' }).getByRole('button').first()
  // Empty but open, as b1 can still be chosen.
  await expect.element(contract).toBeEnabled()
  // Without a client no contract is left, and a strict dependency with nothing to offer closes the
  // field.
  choose(form, 'client', [])
  await expect.element(contract).toBeDisabled()
  // Lines that the user writes aren't narrowed, even though B has a row for Luis.
  expect(customValues(form).crew).toEqual(stored.crew)

  // The same stored record is drawn again, yet the choices kept in the state win over it.
  const again = await open(stored)
  expect(customValues(again)).toMatchObject({ client: [], contract: [], task: [typed] })
})

// The picker has already filled in the present day by the time the cascade finds the field closed,
// and since the record stores no day, the cascade empties it.
test('a closed field of a stored record stays without a day', async () => {
  expect(customValues(await open({ paid: false })).day).toBe('')
  expect(customValues(await open({ paid: true })).day).not.toBe('')
})

test('a number leads others however many decimals its field shows', async () => {
  await open({})
  const guests = page.getByLabelText('guests')
  await expect.element(guests).toBeDisabled()
  // "3.00" is compared as the number 3, which matches the row for "3".
  await open({ people: '3.00' })
  await expect.element(guests).toBeEnabled()
})

test('a day that was emptied with its field stays away when the form is drawn again', async () => {
  const stored = { paid: true, day: '2023-07-04' }
  await open(stored)
  await page.getByRole('checkbox').click()
  // The record still stores a day, so the cascade leaves the field alone on this second drawing;
  // it is the picker that must see the emptied value in the state and not bring the stored one
  // back.
  expect(customValues(await open(stored))).toMatchObject({ paid: false, day: '' })
})

// `task` asks for at least one item, but loses its only one when `client` takes a1 away from
// `contract`.
test('an emptied list has no minimum that stops the save', async () => {
  const form = await open({ client: items('A'), contract: items('a1'), task: items('dig') })
  choose(form, 'client', [])
  expect(customValues(form)).toMatchObject({ contract: [], task: '' })
  expect(readForm(form).problem).toBeUndefined()
})

test('a select offers what is left, and takes the first of it when the choice is gone', async () => {
  const form = await open({ zone: 'N', store: 'n1' })
  const store = page.getByLabelText('store')
  await userEvent.selectOptions(page.getByLabelText('zone'), 'S')
  expect([...(store.element() as HTMLSelectElement).options].map(({ value }) => value)).toEqual(['s1', 's2'])
  expect(customValues(form)).toMatchObject({ zone: 'S', store: 's1' })
  // A value set by script sends no change event, so the cascade has to put s1 into the state
  // itself.
  expect(expenseModel.getData('custom_fields')).toMatchObject({ zone: 'S', store: 's1' })
})

test('a tick opens the field that needs it, but never one that the user may not edit', async () => {
  const form = await open({ order: 'by default' }, false)
  const order = page.getByLabelText('order')
  await expect.element(order).toBeDisabled()
  // The form isn't for a stored record, so even a default goes when the field is closed.
  expect(customValues(form).order).toBe('')
  // `order` is mandatory, but not while it is closed.
  expect(readForm(form).problem).toBeUndefined()

  await page.getByRole('checkbox').click()
  await expect.element(order).toBeEnabled()
  // Only controls that the cascade closed itself are opened again, and this one was disabled
  // before.
  await expect.element(page.getByLabelText('locked')).toBeDisabled()
  expect(readForm(form).problem).toBe('lang-fill-mandatory-fields')
  await order.fill('PO-2')
  await page.getByRole('checkbox').click()
  expect(customValues(form)).toMatchObject({ paid: false, order: '' })
})
