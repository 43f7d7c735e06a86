import type { Role } from './role'

export interface Department {
  id: number
  name: string
  company_id: number
  pivot?: { app_access?: number; id_role?: number | null }
  /** The first entry is the role that the user has in the department. */
  role?: Role[]
}
