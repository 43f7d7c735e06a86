import { ids, number, type Shape } from './shape'

/** What a company's expense policy raises on an expense or a report. */
export interface Alert {
  /** "localId_..." until the server has stored it. */
  id?: number | string
  alert_types_id: number
  alert_types_company_id: number
  company_id: number
  level_id: number
  alert_level?: AlertLevel
  alert_type?: AlertType
  alert_types_company?: AlertTypesCompany
  description?: string
  extra_data?: Record<string, unknown> | null
  active: boolean | number | string
  created_at?: string
  updated_at?: string | null
  deleted_at?: string | null
}

export interface AlertLevel {
  id: number
  /** CSS colour. */
  color: string
}

export interface AlertType {
  id: number
  /** "app" = the rule runs on the phone. */
  source: string
  /** Text keys. */
  name: string
  description: string
}

/** A rule that a company has switched on. */
export interface AlertTypesCompany {
  id: number
  company_id: number
  alert_types_id: number
  active: boolean
  alert_type: AlertType
  alert_level: AlertLevel
  element_type: string
  payment_methods_ids?: number[]
  config: AlertConfig
}

/** The rule's own parameters stand beside these keys. */
export interface AlertConfig {
  when?: string | string[]
  warning?: {
    when?: string | string[]
    active?: boolean
    blocking?: boolean
    roles?: number[]
    users?: number[]
    message?: LocalizedMessage
  }
  categories?: AlertOverride[]
  statuses?: AlertOverride[]
  payment_methods_ids?: number[]
  entities_ids?: number[]
  message?: LocalizedMessage
  roles?: number[]
  users?: number[]
  [parameter: string]: unknown
}

export interface AlertOverride {
  id: number
  config: AlertConfig
}

/** Text by language, with the names of values between "%" signs. */
export type LocalizedMessage = Record<string, string>

/** Who may act on a rule's alerts. */
export interface AlertTypesPermission {
  alert_types_company_id: number
  responsable_type: string
  responsable_id: number
  view: number
}

export const alertShape: Shape<Alert> = {
  alert_types_id: number,
  alert_types_company_id: number,
  company_id: number,
  level_id: number,
}

export const ruleShape: Shape<AlertTypesCompany> = {
  id: number,
  company_id: number,
  alert_types_id: number,
  payment_methods_ids: ids,
}

export const rulePermissionShape: Shape<AlertTypesPermission> = {
  alert_types_company_id: number,
  responsable_id: number,
  view: number,
}
