import type { Card } from './card'
import type { Company, SettingGroups } from './company'
import type { Department } from './department'
import type { Device } from './device'
import type { Catalogue } from './payment_method'
import type { ActionPermission, ReportStatusPermission, Role } from './role'

/** The logged-in user as the profile calls give it; kept as "current_user". */
export interface User {
  id: number
  name: string
  email: string
  /** 0 = not validated, 1 = without a company yet, 2 = registered. */
  status_id: number
  id_role?: number
  /** null = the company's. */
  language?: string | null
  /** null = the first company with app access. */
  active_company?: number | string | null
  /** Privacy policy and terms of use, 1 = accepted. */
  pop_checked?: number
  tyc_checked?: number
  /** 0 = self-employed, 1 = company. */
  company_type_id?: number
  distance_unit_price?: number
  /** UTC. */
  last_login_date?: string
  catalogues?: Catalogue[]
  companies?: Company[]
  departments?: Department[]
  assigned_delegations?: Delegation[]
  /** In the company that the profile was asked for. */
  role?: Role
  actions_permissions?: ActionPermission[]
  report_statuses_permissions?: ReportStatusPermission[]
  cards?: Card[]
  settings?: { settings?: SettingGroups }
  devices?: Device[]
  traveler?: { id: number } | null
}

/** Lets the delegatee act for the delegator from one day to another, both included. */
export interface Delegation {
  delegatee_id: number
  delegator_id: number
  company_id: number
  date_from: string
  date_to: string
  app_access: boolean | number
  delegator?: { id?: number; name: string; email: string }
}
