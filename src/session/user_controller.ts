import { sortBy } from 'lodash-es'
import { apiPath } from '../core/config/global'
import { getActiveCompanyId, getCurrentUserActiveCompany } from '../core/current_user'
import { features } from '../core/features'
import type { Card } from '../core/records/card'
import type { Department } from '../core/records/department'
import type { User } from '../core/records/user'
import { notBuilt } from '../core/registry'
import { apiProvider } from '../core/requests/api_provider'
import { showWithoutCompanyFeedback } from './feedback'
import { userRepository } from './user_repository'

const { getCurrentUser } = userRepository

const getCurrentUserId = (): number => getCurrentUser().id ?? -1

/** Of the active company, by name. */
function getCurrentUserDepartments(): Department[] {
  const companyId = getActiveCompanyId()
  return sortBy(userRepository.getCurrentUserDepartments({ company_id: companyId }) ?? [], 'name')
}

/** The user's only department in the active company. */
function getDefaultUserDepartment(): Department | null {
  const departments = getCurrentUserDepartments()
  return departments.length === 1 ? departments[0]! : null
}

const getDefaultUserDepartmentId = (): number | null => getDefaultUserDepartment()?.id ?? null

/** The role in the department when the user has one there, else the role in the company; ids are numbers. */
function getCurrentUserRoleId(
  companyId?: number | null,
  departmentId?: number | null,
  user: Partial<User> = getCurrentUser(),
): number | null {
  const company = companyId || getActiveCompanyId()
  const department = departmentId ?? getDefaultUserDepartmentId()
  const inDepartment = user.departments?.find(({ id }) => id === department)?.pivot?.id_role
  return inDepartment ?? user.companies?.find(({ id }) => id === company)?.pivot?.id_role ?? null
}

/** Whether the user's role allows a method ("update") on a kind of record ("expenses"), as the server sent it. */
function getPermissionsForEntityAndMethod(
  entity: string,
  method: string,
  departmentId?: number | string | null,
): unknown {
  if (!features.newPermissionsChecks()) return true
  const { role, departments = [] } = getCurrentUser()
  const hasChoice = departments.length > 1 && departmentId
  const inForce = hasChoice
    ? departments.find(({ id }) => id === Number.parseInt(String(departmentId), 10))?.role?.[0]
    : role
  return inForce?.permissions?.find(({ on_v2 }) => on_v2 === entity)?.[method] ?? false
}

/** The cards in use, and the one that an expense was paid with, whatever has become of it. */
const getUserCards = (expenseCardId?: number | string | null): Card[] =>
  (getCurrentUser().cards ?? []).filter(({ id, active }) => active || String(id) === String(expenseCardId))

const getCurrentUserDefaultCardId = (): number | null => getUserCards()[0]?.id ?? null

/** False when the user has no company card. */
const getCurrentZelCardLast4DigitsOfPan = (): string | false => notBuilt('zelCardRepository.getUserCards', false)

const deactivateUser = (): Promise<unknown> =>
  apiProvider.sendRequest('POST', apiPath('users', getCurrentUserId(), 'deactivate'))

/** What the other features ask about the user at work; read afresh at every call. */
export const userController = {
  getCurrentUserData: getCurrentUser,
  getCurrentUserId,
  getActiveCompany: getCurrentUserActiveCompany,
  getActiveCompanyId,
  getCurrentUserDepartments,
  getDefaultUserDepartment,
  getDefaultUserDepartmentId,
  getCurrentUserRoleId,
  getPermissionsForEntityAndMethod,
  getUserCards,
  getCurrentUserDefaultCardId,
  getCurrentZelCardLast4DigitsOfPan,
  deactivateUser,
  showWithoutCompanyFeedback,
}
