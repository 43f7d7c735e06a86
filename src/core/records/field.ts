import type { LocalizedMessage } from './alert'
import { list, listIfAny, number, type Shape } from './shape'

/** Who sees, fills and must fill a field; role 0 = any role, no company = any company. */
export interface FieldPermission {
  role_id: number
  company_id?: number | null
  show?: boolean
  edit?: boolean
  mandatory?: boolean
  show_in_list?: boolean
}

/** How a form shows one of its built-in fields. */
export interface DefaultField {
  permissions?: FieldPermission[]
  value?: unknown
  label?: LocalizedMessage
  decimals?: number
  min?: number
  max?: number
  max_warning?: number
  max_warning_msg?: LocalizedMessage
  showTime?: boolean
  multiple?: boolean
}

export type FieldType =
  'text' | 'textarea' | 'number' | 'date' | 'time' | 'checkbox' | 'radio' | 'select' | 'dynamic_list' | 'external_list'

/** A company's own field; with the key of a built-in field it replaces that one's settings. */
export interface CustomField extends DefaultField {
  key: string
  /** Without it the field isn't drawn. */
  field_type?: FieldType
  /** "select" and "radio". */
  options?: { value: string | number; label: LocalizedMessage }[]
  /** "external_list": values of the user's own; a search box. */
  custom?: boolean
  search?: boolean
  /** "dynamic_list": the columns of a line. */
  fields?: { key: string; label: LocalizedMessage; mandatory?: boolean }[]
  /** "checkbox": the label stands above too. */
  label_on_top?: boolean
  dependency?: FieldDependency
  multi_relationship_mode?: 'intersection' | 'union'
  relationship?: FieldRelationship[]
  is_deleted?: boolean
}

/** A company's fields for one kind of record or one category. */
export interface CompanyFields {
  company_id?: number
  /** Null or empty = none. */
  fields: CustomField[] | null
}

export type FieldDependency = 'low' | 'mid' | 'strict'

/** This field follows its `master`, or leads its `slave`. */
export interface FieldRelationship {
  master?: string
  slave?: string
  dependency?: FieldDependency
  format_date?: string
}

/** One permitted pair of values of two related fields. */
export interface FieldRelationshipRow {
  entity_id: number | null
  master_field: string
  slave_field: string
  master_value: string | null
  slave_value: string | null
  operation?: 'filter' | 'disable'
}

/** A value that an "external_list" field offers. */
export interface ExternalListItem {
  id: number
  field: string
  label: string
  value: string
  active: boolean
  created_at: string
  company_id?: number
}

export const fieldShape: Shape<DefaultField> = {
  decimals: number,
  min: number,
  max: number,
  max_warning: number,
  permissions: listIfAny<FieldPermission>({ role_id: number, company_id: number }),
}

export const companyFieldsShape: Shape<CompanyFields> = {
  company_id: number,
  fields: list<CustomField>(fieldShape),
}
