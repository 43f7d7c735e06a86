import { getActiveCompanyId } from '../../core/current_user'
import { features } from '../../core/features'
import type { Department } from '../../core/records/department'
import type { User } from '../../core/records/user'
import { getCurrentUser } from './user'

/** Of the active company, by name. */
export function getCurrentUserDepartments(): Department[] {
  const companyId = getActiveCompanyId()
  return (getCurrentUser().departments ?? [])
    .filter(({ company_id }) => company_id === companyId)
    .sort((one, other) => String(one.name).localeCompare(String(other.name)))
}

/** The user's only department in the active company. */
export function getDefaultUserDepartment(): Department | null {
  const departments = getCurrentUserDepartments()
  return departments.length === 1 ? departments[0]! : null
}

export const getDefaultUserDepartmentId = (): number | null => getDefaultUserDepartment()?.id ?? null

/** The role in the department when the user has one there, else the role in the company; ids are numbers. */
export function getCurrentUserRoleId(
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
export function getPermissionsForEntityAndMethod(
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
