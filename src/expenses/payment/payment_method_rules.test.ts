/*
 * Checks which payment methods may be chosen and which one a new expense starts with. Before each
 * test the stored methods are put back and the settings emptied; a test then writes the setting it
 * needs and compares ids. The rules read both from local storage, so nothing is handed to them but
 * the category, or the form and what was read.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Category } from '../../core/records/category'
import type { Entity } from '../../core/records/entity'
import { saveJSONInLocalStorage } from '../../core/storage'
import {
  getAvailablePaymentMethodsBySetting,
  getAvailablePaymentMethodsBySettingAndCategory,
  getDefaultPaymentMethod,
} from './payment_method_rules'

/**
 * Writes the whole user anew, so a setting from an earlier call doesn't outlast the next one.
 */
const set = (app: Record<string, unknown>) =>
  saveJSONInLocalStorage({ settings: { settings: { app } } }, 'current_user')

const receipt = 0
/**
 * What is given in `more` comes last and can replace the entities too.
 */
const method = (id: number, name: string, more = {}) => ({ id, name, entities: [{ id: receipt }], ...more })

beforeEach(() => {
  set({})
  // The ids are out of order on purpose: results must come as 5, 1 and not sorted.
  const methods = [
    method(4, 'cheque', { active: false }),
    method(5, 'transferencia'),
    method(1, 'efectivo'),
    method(2, 'tarjeta', { entities: [{ id: 1 }] }),
  ]
  saveJSONInLocalStorage(methods, 'payment_methods')
})

const ids = (methods: { id: number }[]) => methods.map(({ id }) => id)

// Ids in the setting are compared strictly, so the text '5' allows nothing. A setting that isn't a
// list counts as none, even if it names a method.
test.each([
  [
    ['efectivo', 5],
    [5, 1],
  ],
  [['5'], []],
  [[], [4, 5, 1, 2]],
  ['efectivo', [4, 5, 1, 2]],
])('the setting %j allows %j', (setting, allowed) => {
  set({ available_payment_methods: setting })
  expect(ids(getAvailablePaymentMethodsBySetting())).toEqual(allowed)
})

// Here ids are compared as texts, so '1' finds 1; 2 is dropped because the setting doesn't allow
// it.
test.each([
  [undefined, [5, 1]],
  [[], []],
  [['1', 2], [1]],
])('with %j a category leaves %j', (paymentmethods_ids, allowed) => {
  set({ available_payment_methods: [1, 5] })
  const category = { paymentmethods_ids } as unknown as Category
  expect(ids(getAvailablePaymentMethodsBySettingAndCategory(category))).toEqual(allowed)
})

const form = (fields: Entity['fields']): Entity => ({ id: receipt, fields })

// A null id still counts as a field for the id, so the name beside it is ignored. 'tarjeta'
// belongs to entity 1, not to receipts, and 4 is inactive, which makes 5 the first usable one.
test.each<[string, number, { setting?: unknown; fields?: Entity['fields']; read?: unknown }]>([
  ["the company's choice", 1, { setting: 'efectivo', read: 5 }],
  ["the form's id", 1, { fields: { payment_method_id: { value: '1' }, payment_method: { value: 'transferencia' } } }],
  ["the form's name", 1, { fields: { payment_method: { value: 'efectivo' } } }],
  [
    'what was read, where the form has an empty id',
    1,
    {
      fields: { payment_method_id: { value: null }, payment_method: { value: 'transferencia' } },
      read: 1,
    },
  ],
  ['the first usable one, where the chosen is not', 5, { setting: 'tarjeta', read: 1 }],
  ['the first usable one, where nothing is chosen', 5, {}],
])('a new expense starts with %s', (_, id, { setting, fields = {}, read }) => {
  set({ default_payment_method: setting })
  expect(getDefaultPaymentMethod(form(fields), read)?.id).toBe(id)
})

// The one allowed method isn't for receipts, so the usable list is empty and the lookup by id
// decides, without asking the setting.
test('without any usable one it is cash, if the company knows it', () => {
  set({ available_payment_methods: ['tarjeta'] })
  expect(getDefaultPaymentMethod(form({}))?.id).toBe(1)
  saveJSONInLocalStorage([], 'payment_methods')
  expect(getDefaultPaymentMethod(form({}))).toBeUndefined()
})
