import type { Department } from '../core/records/department'

/** With these, people approve nobody's expenses. */
const nonValidatorRoles: unknown[] = [3, 5]

/** Every other value counts, also none. */
export const isValidator = (roleId?: unknown): boolean => !nonValidatorRoles.includes(roleId)

export const isValidatorInDepartment = ({ pivot }: Partial<Department>): boolean =>
  pivot !== undefined && 'id_role' in pivot && isValidator(pivot.id_role)
