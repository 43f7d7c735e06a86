import { expect, test } from 'vitest'
import { startSession } from '../../test/session'
import type { Company } from '../core/records/company'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'
import { getActionPermissionsToShowAdvancePaymentsByCompanies } from './downloads'
import '../session'
import '../masterdata'

const [APPROVER, EMPLOYEE] = [2, 3]
const license = { features: [{ id: 29 }] }
const companies = [
  { id: 11, license, pivot: { id_role: APPROVER } },
  { id: 12, license, pivot: { id_role: EMPLOYEE } },
  { id: 13, license, pivot: { id_role: null }, action_permissions: { show_advance_payments: { granted: true } } },
  { id: 14, pivot: { id_role: APPROVER } },
]

test('the phone learns whose advances the user may see, for all companies or for none', async () => {
  let refused = '12'
  const session = startSession(({ headers }) =>
    headers.company === refused ? { status: 500 } : { body: { status: 'ok', data: { granted: true } } },
  )
  saveJSONInLocalStorage({ id: 1, companies }, 'current_user')
  saveJSONInLocalStorage(companies, 'allCompanies')
  saveJSONInLocalStorage([{ id: 21, company_id: 12, pivot: { id_role: APPROVER } }], 'allDepartments')
  const granted = () =>
    getJSONFromLocalStorage<Company[]>('allCompanies', [])
      .filter(({ action_permissions }) => action_permissions?.show_advance_payments?.granted)
      .map(({ id }) => id)
  await getActionPermissionsToShowAdvancePaymentsByCompanies()
  expect(granted()).toEqual([13])
  refused = ''
  await getActionPermissionsToShowAdvancePaymentsByCompanies()
  expect(granted()).toEqual([11, 12])
  expect(session.requests.flatMap(({ headers }) => Object.keys(headers)).join()).not.toMatch(/appversion/i)
})
