import { expect, test } from 'vitest'
import type { User } from '../../core/records/user'
import { saveJSONInLocalStorage } from '../../core/storage'
import { getCompanyCurrencySymbolOrCode } from './companies'
import { getCurrentUserRoleId, getPermissionsForEntityAndMethod } from './user_departments'

const department = (id: number, company_id: number, id_role?: number) => ({ id, company_id, pivot: { id_role } })

function store(user: object): void {
  const companies = [11, 12].map((id) => ({
    id,
    pivot: { app_access: 1, id_role: id },
    license: { features: [{ id: 56 }] },
  }))
  saveJSONInLocalStorage({ id: 7, active_company: '12', companies, ...user } as unknown as User, 'current_user')
}

test.each([
  ['the only department of the active company', [department(1, 12, 4), department(2, 11, 5)], [], 4],
  ['the active company, with two departments there', [department(1, 12, 4), department(2, 12, 5)], [], 12],
  ['the department asked for', [department(1, 12, 4), department(2, 12, 5)], [11, 2], 5],
  ['the company asked for, when the department gives none', [department(1, 12)], [11, 1], 11],
])('the role comes from %s', (_, departments, [company, asked], role) => {
  store({ departments })
  expect(getCurrentUserRoleId(company, asked)).toBe(role)
})

test('with several departments the role in the one asked for decides what is allowed', () => {
  const may = (update: number) => ({ permissions: [{ on_v2: 'expenses', update }] })
  const departments = [{ ...department(1, 12), role: [may(0)] }, department(2, 12)]
  store({ role: may(1), departments })
  const isAllowed = (id?: string) => getPermissionsForEntityAndMethod('expenses', 'update', id)
  expect([isAllowed(), isAllowed('1'), isAllowed('2')]).toEqual([1, 0, false])
})

test.each([
  ['EUR', '€'],
  ['GBP', '£'],
  ['MXN', 'MXN'],
])('amounts in %s are marked "%s"', (currency, mark) => {
  saveJSONInLocalStorage([{ id: 11, currency }], 'allCompanies')
  saveJSONInLocalStorage({ GBP: { code: 'GBP', symbol: '£' } }, 'currency-list')
  expect(getCompanyCurrencySymbolOrCode('11')).toBe(mark)
})
