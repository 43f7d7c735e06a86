import { listIfAny, number, type Shape } from './shape'

/** A role with what it may do. */
export interface Role {
  id: number
  name?: string
  permissions?: RolePermission[]
}

/** One flag a method ("update", "destroy" ...) for one kind of record. */
export interface RolePermission {
  /** The kind of record, for example "expenses". */
  on_v2: string
  [method: string]: string | number | boolean | null | undefined
}

/** A named permission, for example "show_travels"; `grant` 1 = given. */
export interface ActionPermission {
  action: string
  grant: number
}

/** What a role or a user may do in a report status. */
export interface ReportStatusPermission {
  status_id: number
  not_mine: boolean | number
  responsable_type: string
  responsable_id: number
  company_id: number
  update: boolean | number
}

export const roleShape: Shape<Role> = {
  id: number,
  permissions: listIfAny(),
}

export const actionPermissionShape: Shape<ActionPermission> = {
  grant: number,
}

export const reportStatusPermissionShape: Shape<ReportStatusPermission> = {
  status_id: number,
  responsable_id: number,
  company_id: number,
}
