import type { Company } from '../core/records/company'
import type { Department } from '../core/records/department'

/** With these, people approve nobody's expenses. */
const nonValidatorRoles: unknown[] = [3, 5]

/** Every other value counts, also none. */
export const isValidator = (roleId?: unknown): boolean => !nonValidatorRoles.includes(roleId)

const isValidatorIn = ({ pivot }: Partial<Company> | Partial<Department>) =>
  pivot !== undefined && 'id_role' in pivot && isValidator(pivot.id_role)

export const isValidatorInCompany = (company: Partial<Company>): boolean => isValidatorIn(company)
export const isValidatorInDepartment = (department: Partial<Department>): boolean => isValidatorIn(department)

export const getFirstDepartmentWhereIsValidator = (departments: Department[]): Department | undefined =>
  departments.find(isValidatorInDepartment)
