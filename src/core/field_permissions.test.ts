import { expect, test } from 'vitest'
import { fieldPermission } from './field_permissions'
import type { FieldPermission } from './records/field'
import { saveJSONInLocalStorage } from './storage'

test.each<[key: 'show' | 'edit' | 'show_in_list', expected: boolean, permissions: FieldPermission[]]>([
  [
    'show',
    true,
    [
      { role_id: 0, company_id: 9, show: false },
      { role_id: 5, company_id: 9, show: true },
    ],
  ],
  [
    'show',
    false,
    [
      { role_id: 5, show: true },
      { role_id: 0, company_id: 9, show: false },
    ],
  ],
  [
    'show',
    true,
    [
      { role_id: 0, show: false },
      { role_id: 5, company_id: null, show: true },
    ],
  ],
  [
    'show',
    false,
    [
      { role_id: 6, company_id: 9, show: true },
      { role_id: 5, company_id: 8, show: true },
    ],
  ],
  [
    'edit',
    true,
    [
      { role_id: 5, company_id: 9, show: true },
      { role_id: 0, edit: true },
    ],
  ],
  ['edit', false, []],
  ['show_in_list', true, []],
])('%s is %s by %j', (key, expected, permissions) => {
  saveJSONInLocalStorage({ role: { id: 5 }, active_company: 9, companies: [{ id: 9 }] }, 'current_user')
  expect(fieldPermission(permissions, key)).toBe(expected)
})
