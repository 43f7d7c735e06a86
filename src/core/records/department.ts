import { type Role, roleShape } from './role'
import { listIfAny, number, record, type Shape } from './shape'

export interface Department {
  id: number
  name: string
  company_id: number
  pivot?: { app_access?: number; id_role?: number | null }
  /** The first entry is the role that the user has in the department. */
  role?: Role[]
}

export const departmentShape: Shape<Department> = {
  id: number,
  company_id: number,
  pivot: record({ app_access: number, id_role: number }),
  role: listIfAny(roleShape),
}
