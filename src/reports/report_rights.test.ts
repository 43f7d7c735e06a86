import { beforeEach, expect, test } from 'vitest'
import type { ReportStatusPermission } from '../core/records/role'
import { type Modules, register } from '../core/registry'
import { saveJSONInLocalStorage } from '../core/storage'
import * as reportStatusRepository from './report_status_repository'
import * as workflows from './workflows'

const [USER, ROLE] = ['App\\Model\\User', 'App\\Model\\Role']
const company = { id: 1, license: { features: [{ id: 56 }] } }

/** Somebody with role 4 in company 1. */
function become(
  permissions: ReportStatusPermission[] | undefined,
  settings: Record<string, unknown> = {},
  plan = true,
) {
  const user = {
    id: 7,
    role: { id: 4 },
    active_company: 1,
    companies: [{ ...company, license: plan ? company.license : {}, settings: { settings: { app: settings } } }],
    report_statuses_permissions: permissions,
  }
  saveJSONInLocalStorage(user, 'current_user')
  register('userController', {
    getCurrentUserData: () => user,
    getCurrentUserId: () => 7,
    getCurrentUserRoleId: () => 4,
  } as unknown as Modules['userController'])
}

beforeEach(() =>
  workflows.storeReportStatuses([
    { id: 1, name: 'Abierta', type_id: 0 },
    { id: 3, name: 'Enviada', type_id: 1 },
    { id: 7, name: 'Devuelta', type_id: 2 },
  ]),
)

const permission = (responsable_type: string, update: number, more: Partial<ReportStatusPermission> = {}) => {
  const responsable_id = responsable_type === USER ? 7 : 4
  return { status_id: 3, not_mine: 0, responsable_type, responsable_id, company_id: 1, update, ...more }
}

test.each([
  ['nobody has said anything', undefined, false],
  ["the user's own permission goes before the role's", [permission(ROLE, 1), permission(USER, 0)], false],
  ['a role counts in this company first', [permission(ROLE, 0, { company_id: 2 }), permission(ROLE, 1)], true],
  ['and in any other else', [permission(ROLE, 1, { company_id: 2 })], true],
  ["what holds for others' reports doesn't count", [permission(ROLE, 1, { not_mine: 1 })], false],
  ['nor what somebody else may do', [permission(USER, 1, { responsable_id: 8 })], false],
])('a report in review can be changed: %s', (_, permissions, expected) => {
  become(permissions)
  expect(reportStatusRepository.hasUserReportStatusPermission(3)).toBe(expected)
})

test('without permissions in the plan, open reports and the statuses of a setting take expenses', () => {
  become(undefined, { user_can_edit_element_in_status_by_setting: [7, 1] }, false)
  expect(reportStatusRepository.getPossibleReportStatuses()).toEqual([1, 7, 0])
  expect([1, 3, 7].map((id) => reportStatusRepository.hasUserReportStatusPermission(id))).toEqual([true, false, true])
  become(undefined, {}, false)
  expect(reportStatusRepository.getPossibleReportStatuses()).toEqual([1, 0])
  expect(reportStatusRepository.hasUserReportStatusPermission(1)).toBe(false)
})

test('a workflow offers what the user or their role may do, each action once', () => {
  become(undefined)
  const transition = (id: number, ...responsables: [string, number][]) => ({
    id,
    status_id: 3,
    action: 'Enviar',
    responsables: responsables.map(([responsable_type, responsable_id]) => ({ responsable_type, responsable_id })),
  })
  const transitions = [
    transition(1, [USER, 7], [ROLE, 4]),
    transition(2, [USER, 4], [ROLE, 7]),
    transition(3, [ROLE, 4]),
  ]
  workflows.storeWorkflows([{ id: 1, phases: [{ status_id: 1, transitions }] }])
  const ids = (...asked: Parameters<typeof workflows.getAvailableActions>) =>
    workflows.getAvailableActions(...asked).map(({ id }) => id)
  // A report without a workflow follows the first.
  expect(ids(null, '1')).toEqual([1, 3])
  expect(ids(1, 1, 4, 7)).toEqual([2])
  expect(ids(1, 3)).toEqual([])
  expect(ids(2, 1)).toEqual([])
})
