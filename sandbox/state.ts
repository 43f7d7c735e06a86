import type { Card } from '../src/core/records/card.ts'
import type { Company, CompanyPivot, SettingGroups } from '../src/core/records/company.ts'
import type { Department } from '../src/core/records/department.ts'
import type { Device } from '../src/core/records/device.ts'
import type { Expense } from '../src/core/records/expense.ts'
import type { Report } from '../src/core/records/report.ts'
import type { ActionPermission, Role } from '../src/core/records/role.ts'
import type { Delegation } from '../src/core/records/user.ts'

/** Everything the service stores; `GET /sandbox/state` shows it. */
export interface State {
  users: Person[]
  companies: Company[]
  departments: Department[]
  roles: Role[]
  delegations: Delegation[]
  cards: (Card & { user_id: number })[]
  devices: Device[]
  expenses: Expense[]
  reports: Report[]
  /** How long an access token lives. */
  token_seconds: number
  /** The host name of the French accounts: not the one under which they were looked up. */
  french_host?: string
  /** When something last changed for a user, by user id. */
  changed: Record<string, string>
}

/** A user as the service keeps it. */
export interface Person {
  id: number
  name: string
  email: string
  password: string
  /** Which of the two hosts serves the account. */
  host: 'es' | 'fr'
  login: 'password' | 'two-factor' | 'sign-on'
  /** An administrator can switch a user off. */
  active: boolean
  failed_logins: number
  status_id: number
  id_role: number
  language: string | null
  active_company: number | null
  pop_checked: number
  tyc_checked: number
  company_type_id: number
  distance_unit_price?: number
  companies: (CompanyPivot & { id: number })[]
  departments: { id: number; app_access: number; id_role: number | null }[]
  actions_permissions: ActionPermission[]
  settings: SettingGroups
  traveler_id?: number
}

export const personBy = (state: State, email = '') =>
  state.users.find((one) => one.email === email.trim().toLowerCase())
