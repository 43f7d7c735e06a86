import { beforeEach, expect, test } from 'vitest'
import { saveJSONInLocalStorage } from '../core/storage'
import { canFillRecord, hideTaxes, isFieldLockedForEdit } from './permissions'

const asRole = (id: number, settings = {}) =>
  saveJSONInLocalStorage(
    { role: { id }, active_company: 9, companies: [{ id: 9 }], settings: { settings: { app: settings } } },
    'current_user',
  )

beforeEach(() => asRole(5))

const editable = [{ role_id: 0, edit: true }]

test.each([
  [{ expenseLockedForEdit: true }, 'name', true],
  [{ expenseLockedForEdit: true }, 'report_id', false],
  [{ expenseLockedForEdit: true, noEditableExpense: true }, 'report_id', true],
  [{ noEditableExpense: true }, 'name', true],
  [{ config: { field_type: 'dynamic_list', data: { locked_for_edit: true } } }, 'name', true],
  [{}, 'name', false],
])('on a screen with %j, %s is locked: %s', (screen, name, expected) => {
  expect(isFieldLockedForEdit(screen, name, editable, 'edit')).toBe(expected)
})

test("taxes hide by the field's own settings, then the company's, then the category's", () => {
  const entity = {
    id: 0,
    entity_company_fields: [{ fields: [{ key: 'taxes', permissions: [{ role_id: 0, show: true }] }] }],
  }
  const category = { id: 1, name: '', icon: '', tax_model_ids: [] }
  asRole(5, { hide_taxes: { entities: [0, 1] } })
  saveJSONInLocalStorage([entity], 'entities')
  expect([hideTaxes(0, category), hideTaxes(1), hideTaxes(2), hideTaxes(2, category)]).toEqual([
    false,
    true,
    false,
    true,
  ])
})

const [open, shut] = [
  { permissions: [{ role_id: 0, show: true, edit: true }] },
  { permissions: [{ role_id: 5, edit: false }] },
]

test.each([
  ['one field is open', { name: shut, comments: open }, [], true],
  ['the company has closed the only one', { name: open }, [{ key: 'name', ...shut }], false],
  ["one of the company's own is open", { name: shut }, [{ key: 'tags', ...open }], true],
  ['that one is gone', { name: shut }, [{ key: 'tags', is_deleted: true, ...open }], false],
])('a record can be filled in while %s', (_, fields, ofCompany, expected) => {
  saveJSONInLocalStorage([{ id: 3, fields, entity_company_fields: [{ fields: ofCompany }] }], 'entities')
  expect([canFillRecord(3), canFillRecord(4)]).toEqual([expected, true])
})
