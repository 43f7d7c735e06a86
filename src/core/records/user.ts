import { type Card, cardShape } from './card'
import { type Company, companyShape, type SettingGroups } from './company'
import { type Department, departmentShape } from './department'
import { type Device, deviceShape } from './device'
import type { Catalogue } from './payment_method'
import {
  type ActionPermission,
  actionPermissionShape,
  type ReportStatusPermission,
  type Role,
  reportStatusPermissionShape,
  roleShape,
} from './role'
import { listIfAny, number, record, type Shape } from './shape'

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

export const userShape: Shape<User> = {
  id: number,
  status_id: number,
  id_role: number,
  pop_checked: number,
  tyc_checked: number,
  company_type_id: number,
  distance_unit_price: number,
  catalogues: listIfAny<Catalogue>({ id: number }),
  companies: listIfAny(companyShape),
  departments: listIfAny(departmentShape),
  assigned_delegations: listIfAny<Delegation>({ delegatee_id: number, delegator_id: number, company_id: number }),
  role: record(roleShape),
  actions_permissions: listIfAny(actionPermissionShape),
  report_statuses_permissions: listIfAny(reportStatusPermissionShape),
  cards: listIfAny(cardShape),
  devices: listIfAny(deviceShape),
  traveler: record({ id: number }),
}
