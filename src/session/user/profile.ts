import { mergeWith } from 'lodash-es'
import { apiPath } from '../../core/config/global'
import { isRegistered } from '../../core/current_user'
import { features } from '../../core/features'
import type { Company } from '../../core/records/company'
import type { Department } from '../../core/records/department'
import type { User } from '../../core/records/user'
import { dataOf } from '../../core/requests/answers'
import type { Answer, Headers } from '../../core/requests/api_provider'
import { ask } from '../../core/requests/ask'

/** Why a person with a good password may not work in the app, or not for the company that they were at work for. */
export type RefusalCode = 'NO_VALIDATED' | 'NO_APP_COMPANIES' | 'OTHER_COMPANY'

const firstRelations = [
  'companies.license.features',
  'departments',
  'assignedDelegations.delegator',
  'companies.alertTypesCompany',
  'companies.alertTypesCompany.alertType',
  'companies.alertTypesCompany.alertLevel',
  'companies.alertTypesPermissions',
]

const secondRelations = [
  'role',
  'cards',
  'role.permissions',
  'meActionsPermissions',
  'settings',
  'companies.settings',
  'companies.activeTaxModels.taxes',
  'devices',
]

const relationsByFeature: [feature: number, relations: string[]][] = [
  [features.APP_CHECK_REPORT_STATUS_PERMISSIONS, ['meReportStatusesPermissions', 'departments.role.permissions']],
  [
    features.FEATURE_ZEL_CARDS,
    [
      'companies.zelCardCompanies',
      'companies.zelCardCompanies.provider',
      'companies.zelCardCompanies.provider.features',
    ],
  ],
  [features.TRAVEL_FEATURE, ['traveler']],
]

export interface Profile {
  /** With the companies and departments that are open to the app. */
  user: User
  allCompanies: Company[]
  allDepartments: Department[]
}

/**
 * The logged-in user from the server: who they are first, then what the first company open to the app allows them.
 * A login reads it before its token is stored, and hands the token over; so does whoever begins to act for somebody else.
 */
export async function readProfile(token?: string, delegatee?: string): Promise<Profile> {
  const authorization = token ? { Authorization: `Bearer ${token}`, delegatee } : {}
  const first = await getMe({ ...authorization, AppVersion: false }, firstRelations)
  if (first.status_id === 0) throw refusal('NO_VALIDATED')

  const { companies: allCompanies = [], departments: allDepartments = [] } = first
  const user = { ...first, companies: allCompanies.filter(isOpen), departments: allDepartments.filter(isOpen) }
  const [company] = user.companies
  if (!company && isRegistered(user)) throw refusal('NO_APP_COMPANIES')

  const headers = { ...authorization, company: company?.id }
  const second = await getMe(headers, [...secondRelations, ...relationsFor(company)])
  // The second answer only adds to who they are.
  const { id, status_id, email } = first
  return { user: { ...mergeAnswers(user, second), id, status_id, email }, allCompanies, allDepartments }
}

export const refusal = (code: RefusalCode) => Object.assign(new Error(code), { code })

const isOpen = ({ pivot }: { pivot?: { app_access?: number } }) => pivot?.app_access === 1

function relationsFor(company: Company | undefined): string[] {
  return relationsByFeature.flatMap(([feature, relations]) =>
    features.companyHasFeature(feature, company) ? relations : [],
  )
}

async function getMe(headers: Headers, relations: string[]): Promise<User> {
  return dataOf(await ask<Answer<User>>(apiPath('me'), headers, { with: relations.join() }))
}

/** A later answer completes the user; it may list companies that are closed to the app, and in another order. */
export function mergeAnswers(user: User, later: Partial<User>): User {
  const known = {
    ...(later.companies && { companies: knownOf(user.companies, later.companies) }),
    ...(later.departments && { departments: knownOf(user.departments, later.departments) }),
  }
  return mergeWith({}, user, { ...later, ...known }, joinLists)
}

interface Listed {
  id?: unknown
}

const recordOf = <T extends Listed>(records: T[] | undefined, { id }: Listed): T | undefined =>
  records?.find((record) => record.id === id)

const knownOf = <T extends Listed>(wanted: T[] | undefined, found: T[]): T[] =>
  found.filter((record) => recordOf(wanted, record))

/** Records belong together by their ids, wherever they stand in their lists. Lists of anything else are replaced. */
function joinLists(stored: unknown, given: unknown): unknown {
  if (!Array.isArray(stored) || !Array.isArray(given)) return undefined
  if (![...stored, ...given].every((one) => one?.id !== undefined)) return given
  const added = given.filter((record) => !recordOf(stored, record))
  return [...stored.map((record) => mergeWith({}, record, recordOf(given, record), joinLists)), ...added]
}
