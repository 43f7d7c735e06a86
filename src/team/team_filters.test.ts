import { beforeEach, expect, test } from 'vitest'
import { type Modules, register } from '../core/registry'
import { getJSONFromLocalStorage, keyValues, saveJSONInLocalStorage } from '../core/storage'
import * as roleRepository from '../masterdata/roles'
import * as reportStatusRepository from '../reports/report_status_repository'
import { storeReportStatuses } from '../reports/workflows'
import * as preferences from '../session/user/preferences'
import { appStatusManager } from '../ui/status_store'
import {
  changed,
  currentFilters,
  filtersToShow,
  forgetFilters,
  rememberFilters,
  setFilters,
  textsOf,
  withStatuses,
} from './team_filters'
import { headersFor } from './team_headers'
import { teamReports } from './team_lists'

const [APPROVER, EMPLOYEE] = [2, 3]

/** Somebody with a role in company 1 and in its departments 10 and 11. */
function become(inCompany: number | null, inDepartments: (number | null)[], settings: Record<string, unknown> = {}) {
  const departments = inDepartments.map((id_role, index) => ({
    id: 10 + index,
    name: `Group ${index}`,
    company_id: 1,
    pivot: { id_role },
  }))
  saveJSONInLocalStorage([{ id: 1, cif: 'B1', name: 'One', pivot: { id_role: inCompany } }], 'allCompanies')
  saveJSONInLocalStorage(departments, 'allDepartments')
  saveJSONInLocalStorage({ id: 7, settings: { settings: { app: settings } } }, 'current_user')
}

beforeEach(() => {
  appStatusManager.resetStatus()
  saveJSONInLocalStorage({}, 'local_preferences')
  register('roleRepository', roleRepository)
  register('reportStatusRepository', reportStatusRepository)
  register('userRepository', preferences as unknown as Modules['userRepository'])
  storeReportStatuses([
    { id: 1, name: 'Enviado', type_id: 1 },
    { id: 5, name: 'Pagado', type_id: 3 },
  ])
})

test.each([
  ['the company that they approve for', APPROVER, [EMPLOYEE, APPROVER], {}, [1, undefined]],
  ['the first department, where they approve for no more', EMPLOYEE, [EMPLOYEE, APPROVER], {}, [1, 11]],
  ['the same without a role in the company', null, [APPROVER], {}, [1, 10]],
  ['everything, where they approve for nobody by name', EMPLOYEE, [EMPLOYEE], {}, [undefined, undefined]],
  ['everything, where the company wants it', APPROVER, [], { my_team_preselect_first_company: false }, []],
])('approvers begin with %s', (_, inCompany, inDepartments, settings, [company, department]) => {
  become(inCompany, inDepartments, settings)
  expect(currentFilters(teamReports)).toMatchObject({ status_type: 1, page: 1 })
  expect([currentFilters(teamReports).company, currentFilters(teamReports).department]).toEqual([company, department])
})

test('statuses that a company begins with come back until its user searches without them', () => {
  become(APPROVER, [], { my_team_preselect_report_statuses: [1, 5] })
  const filters = filtersToShow(teamReports, false)
  expect(filters).toMatchObject({ company: 1, statuses: [1, 5] })
  // One of them means something else than the list was to show.
  expect(filters).not.toHaveProperty('status_type')
  expect(filtersToShow(teamReports, true)).not.toHaveProperty('statuses')
})

test.each([
  [[5], undefined],
  [[1, 5], undefined],
  [[1], 1],
])('of the statuses %j, the list shows those that mean %j', (statuses, status_type) => {
  const known = [
    { id: 1, name: 'Enviado', type_id: 1 },
    { id: 5, name: 'Pagado', type_id: 3 },
  ]
  expect(withStatuses({ company: 1, status_type: 1 }, statuses, known)).toEqual({
    company: 1,
    statuses,
    ...(status_type && { status_type }),
  })
})

test('what belongs to a company or a status type goes with it; its user and the name stay where they can', () => {
  const filters = { company: 1, department: 10, user: 4, status_type: 0, statuses: [3], name: 'May' }
  expect(changed(filters, 'company', 2)).toEqual({ company: 2, status_type: 0, name: 'May' })
  expect(changed(filters, 'department')).toEqual({ company: 1, status_type: 0, statuses: [3], name: 'May' })
  expect(changed(filters, 'status_type', 2)).toEqual({
    company: 1,
    department: 10,
    user: 4,
    status_type: 2,
    name: 'May',
  })
})

test.each([
  ['remembers them', true],
  ['forgets them', false],
])('the next run of the app %s as the company wants it, and what the server has failed at in any case', (_, isKept) => {
  become(APPROVER, [], { my_team_keep_filters: isKept })
  setFilters(teamReports, { company: 1, user: 4 }, 'Ana - ana@one.example')
  rememberFilters(teamReports)
  appStatusManager.resetStatus()
  expect(currentFilters(teamReports).user).toBe(isKept ? 4 : undefined)
  expect(textsOf(teamReports, currentFilters(teamReports)).user).toBe(isKept ? 'Ana - ana@one.example' : undefined)

  forgetFilters(teamReports)
  expect(currentFilters(teamReports).user).toBeUndefined()
})

test('who acts for a colleague begins with filters of their own, and finds theirs again', () => {
  const own = () => currentFilters(teamReports).user
  const change = (delegatee: object | null, user: number) => {
    become(APPROVER, [], { my_team_keep_filters: true })
    saveJSONInLocalStorage({ ...getJSONFromLocalStorage('current_user', {}), id: user }, 'current_user')
    if (delegatee) saveJSONInLocalStorage(delegatee, 'delegatee_data')
    else keyValues.removeItem('delegatee_data')
    appStatusManager.resetStatus()
  }
  change(null, 7)
  setFilters(teamReports, { company: 1, user: 4 }, 'Ana - ana@one.example')
  rememberFilters(teamReports)
  change({ id: '7' }, 8)
  expect(own()).toBeUndefined()
  forgetFilters(teamReports)
  change(null, 7)
  expect(own()).toBe(4)
})

test.each([
  ['a link, before the list was opened', undefined, ['1', '12'], { company: 1 }],
  ['a row of the list', { company: 1, department: 10 }, [], { company: 1, department: 10 }],
  ['a link to a department of their own', { company: 1, department: 10 }, ['1', '11'], { company: 1, department: 11 }],
  ['a link to another company', { company: 1, department: 10 }, ['2', '20'], { company: 2 }],
])('approvers ask in the name of the right place after %s', (_, chosen, [company, department], headers) => {
  become(EMPLOYEE, [APPROVER, APPROVER])
  const isUserInDepartment = (id: unknown) => ['10', '11'].includes(String(id))
  register('userRepository', { ...preferences, isUserInDepartment } as unknown as Modules['userRepository'])
  if (chosen) appStatusManager.setStatus(chosen, 'myTeamReports.filters')
  expect(headersFor(teamReports, company, department)).toEqual({ AppVersion: false, ...headers })
})
