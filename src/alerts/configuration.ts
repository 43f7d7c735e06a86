import { mergeWith } from 'lodash-es'
import { getCurrentUser, getCurrentUserActiveCompany } from '../core/current_user'
import type { AlertConfig, AlertOverride, AlertTypesCompany } from '../core/records/alert'
import type { Company } from '../core/records/company'
import { modules } from '../core/registry'
import type { Checked } from './rules/rule'

const USER_RESPONSABLE_TYPE = 'App\\Model\\User'
const ROLE_RESPONSABLE_TYPE = 'App\\Model\\Role'

const wholeNumber = (value: unknown) => Number.parseInt(String(value), 10)

const listOf = <Item>(value: Item[] | undefined): Item[] => (Array.isArray(value) ? value : [])

const admits = (methods: number[], { payment_method_id }: Checked): boolean =>
  methods.length === 0 || !wholeNumber(payment_method_id) || methods.includes(wholeNumber(payment_method_id))

/** Whether a rule looks at what was paid in this way. */
export function isPaymentMethodAllowed({ payment_methods_ids, config }: AlertTypesCompany, element: Checked): boolean {
  const own = listOf(payment_methods_ids)
  return admits(own.length > 0 ? own : listOf(config?.payment_methods_ids), element)
}

/** Whether a rule looks at this type of expense. */
export const isTypeAllowed = ({ entities_ids }: AlertConfig, { type_id }: Checked): boolean =>
  !entities_ids || entities_ids.includes(wholeNumber(type_id))

/**
 * A rule's configuration for one record: what is set for its category or status goes before the general one, what is
 * set for the user's role before that, and what is set for the user before everything.
 */
export function getAlertConfigByAlertTypeUserAndCategory(
  { config = {} }: AlertTypesCompany,
  element: Checked,
  overriddenBy: 'categories' | 'statuses' = 'categories',
): AlertConfig {
  const searched = wholeNumber(overriddenBy === 'statuses' ? element.status_id : element.category_id)
  const candidates = listOf(config[overriddenBy]).filter(
    (entry) => entry.id === searched && entry.config && admits(listOf(entry.config.payment_methods_ids), element),
  )
  if (candidates.length === 0) return config
  const user = wholeNumber(element.user_id) || getCurrentUser()?.id
  const role = modules.userController.getCurrentUserRoleId(null, wholeNumber(element.department_id) || null)
  const isFor = (key: 'users' | 'roles', id: unknown) => (entry: AlertOverride) =>
    listOf<unknown>(entry.config[key]).includes(id)
  const isForAll = ({ config: { users, roles } }: AlertOverride) => !users?.length && !roles?.length
  const inForce = [isForAll, isFor('roles', role), isFor('users', user)].map((test) => candidates.find(test)?.config)
  return mergeWith({}, config, ...inForce, (before: unknown, now: unknown) =>
    Array.isArray(before) || Array.isArray(now) ? now : undefined,
  )
}

/** Whether the user may see a rule's alerts; what is said of the user goes before what is said of the role. */
export function hasUserPermissionOnAlert({ id }: AlertTypesCompany, { alert_types_permissions }: Company): boolean {
  const find = (type: string, responsable: unknown) =>
    alert_types_permissions?.find(
      (row) => row.alert_types_company_id === id && row.responsable_type === type && row.responsable_id === responsable,
    )
  const permission =
    find(USER_RESPONSABLE_TYPE, getCurrentUser()?.id) ??
    find(ROLE_RESPONSABLE_TYPE, modules.userController.getCurrentUserRoleId())
  return permission?.view === 1
}

/** Whether the company at work has a rule of this kind, in force or not. */
export const userCompanyHasAlertType = (alertTypeId: number): boolean =>
  getCurrentUserActiveCompany()?.alert_types_company?.some((rule) => rule.alert_types_id === alertTypeId) ?? false

/** Whether a rule works at a moment such as "onExpenseSave". */
export const isDueAt = (when: string | string[] | undefined, moment: string): boolean =>
  Array.isArray(when) ? when.includes(moment) : when === moment
