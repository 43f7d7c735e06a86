import { beforeAll, expect, test } from 'vitest'
import type { AlertTypesCompany } from '../core/records/alert'
import type { Company } from '../core/records/company'
import { type Modules, register } from '../core/registry'
import { saveJSONInLocalStorage } from '../core/storage'
import { getCurrentUserRoleId } from '../session/user/user_departments'
import {
  getAlertConfigByAlertTypeUserAndCategory as configFor,
  hasUserPermissionOnAlert,
  isPaymentMethodAllowed,
} from './configuration'

beforeAll(() => {
  register('userController', { getCurrentUserRoleId } as unknown as Modules['userController'])
  saveJSONInLocalStorage({ id: 7, active_company: 11, companies: [{ id: 11, pivot: { id_role: 3 } }] }, 'current_user')
})

const entry = (id: unknown, config: object) => ({ id, config })
const type = {
  id: 9,
  config: {
    threshold: 10,
    entities_ids: [0, 1],
    warning: { message: { es: 'a', en: 'b' } },
    categories: [
      entry(5, { threshold: 100, users: [42] }),
      entry(5, { threshold: 50, entities_ids: [2], warning: { message: { es: 'c' } } }),
      entry(6, { threshold: 70, roles: [3] }),
      entry(6, { threshold: 60 }),
      entry(7, { threshold: 1, payment_methods_ids: [1] }),
      entry('8', { threshold: 1 }),
    ],
    statuses: [entry(0, { threshold: 0 })],
  },
} as unknown as AlertTypesCompany

test.each([
  ['the user before all others', { category_id: 5, user_id: '42' }, 100],
  ['everybody', { category_id: '5' }, 50],
  ['the role before everybody', { category_id: 6 }, 70],
  ['another way to pay', { category_id: 7, payment_method_id: 2 }, 10],
  ['a category whose id is a text', { category_id: 8 }, 10],
])('a category has its own configuration for %s', (_whom, element, threshold) => {
  expect(configFor(type, element).threshold).toBe(threshold)
})

test('lists are replaced as a whole, texts one by one, and the rule itself stays as it is', () => {
  const before = structuredClone(type)
  expect(configFor(type, { category_id: 5 })).toMatchObject({
    entities_ids: [2],
    warning: { message: { es: 'c', en: 'b' } },
  })
  expect(configFor(type, { status_id: '0' }, 'statuses').threshold).toBe(0)
  expect(type).toEqual(before)
})

test('a rule for some ways to pay looks at an expense without one too', () => {
  const forCards = { ...type, payment_methods_ids: [1, 2] }
  const isAllowed = (payment_method_id?: unknown) => isPaymentMethodAllowed(forCards, { payment_method_id })
  expect([isAllowed('3'), isAllowed('2'), isAllowed(), isAllowed(0)]).toEqual([false, true, true, true])
})

test('what is said of the user goes before what is said of the role', () => {
  const row = (responsable: string, responsable_id: number, view: number) => ({
    alert_types_company_id: 9,
    responsable_type: `App\\Model\\${responsable}`,
    responsable_id,
    view,
  })
  const maySee = (...alert_types_permissions: ReturnType<typeof row>[]) =>
    hasUserPermissionOnAlert(type, { alert_types_permissions } as Company)
  const ofRole = row('Role', 3, 1)
  expect([maySee(ofRole), maySee(ofRole, row('User', 7, 0)), maySee(row('Role', 4, 1))]).toEqual([true, false, false])
})
