import { apiPath, globalConfig } from '../../core/config/global'
import {
  getCurrentUserActiveCompany,
  getCurrentUser as getStoredUser,
  isDelegatedSession,
} from '../../core/current_user'
import { features } from '../../core/features'
import type { Company } from '../../core/records/company'
import type { Delegation, User } from '../../core/records/user'
import type { Answer, Headers } from '../../core/requests/api_provider'
import { ask } from '../../core/requests/ask'
import { serverTime } from '../../core/server_time'
import { dayjs } from '../../ui/dates'
import { getCurrentLanguage } from '../../ui/localization'

/** The stored user, or an empty record. */
export const getCurrentUser = (): Partial<User> => getStoredUser() ?? {}

export const getCurrentUserId = (): number => getCurrentUser().id ?? -1

/** The user's own language, else that of their first company, else the one in use. */
export function getCurrentUserLang(): string {
  const { language, companies } = getCurrentUser()
  if (language) return language
  const company = companies?.[0]
  if (company && 'language' in company) return company.language || globalConfig.languages.default
  return getCurrentLanguage()
}

const NO_ALLOWANCE_TARIFF = -1

/** null = the company's own tariff. */
export function getCurrentUserAllowanceTariffId(): number | null {
  const tariff = getCurrentUserActiveCompany()?.pivot?.allowance_tariff_id
  return tariff === undefined ? NO_ALLOWANCE_TARIFF : tariff
}

export const currentUserHasAllowanceTariff = (): boolean => getCurrentUserAllowanceTariffId() !== NO_ALLOWANCE_TARIFF

/** True for each of the actions that is granted; the others are absent. */
export function getActionsPermission(actions: string[]): Record<string, true | undefined> {
  const granted = getCurrentUser().actions_permissions?.filter(
    (each) => each.grant === 1 && actions.includes(each.action),
  )
  return Object.fromEntries((granted ?? []).map(({ action }) => [action, true]))
}

export const currentUserHasPermissionOnAction = (action: string): number | false =>
  getCurrentUser().actions_permissions?.find((each) => each.action === action)?.grant ?? false

/** What the server has said of an action in one company; kept in "allCompanies". */
export const userHasActionPermissionOnCompany = (key: string, company?: Company): boolean | number =>
  company?.action_permissions?.[key]?.granted ?? false

/** In force today, which the service decides; both end days count in full. */
function getCurrentUserActiveDelegations(): Delegation[] {
  const now = dayjs(serverTime())
  return (getCurrentUser().assigned_delegations ?? []).filter(
    ({ date_from, date_to, app_access }) =>
      app_access && !dayjs(date_from).startOf('day').isAfter(now) && !dayjs(date_to).endOf('day').isBefore(now),
  )
}

/** Those that the user can choose from. */
export const offeredDelegations = (): Delegation[] =>
  isDelegatedSession() || !features.hasFeature(features.FEATURE_APP_DELEGATIONS)
    ? []
    : getCurrentUserActiveDelegations()

export const isUserInDepartment = (departmentId: number | string): boolean =>
  (getCurrentUser().departments ?? []).some(({ id }) => Number(id) === Number.parseInt(String(departmentId), 10))

export const getUsersFromApi = <T = Answer>(headers?: Headers, params?: Record<string, unknown>): Promise<T> =>
  ask(apiPath('users'), headers, params)

/** Asked for the company in the headers. */
export const getUserHasActionPermissionOnCompanyFromApi = (key: string, headers?: Headers) =>
  ask<Answer<{ granted: boolean | number }>>(apiPath('action_permissions', key), headers)
