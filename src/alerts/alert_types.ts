import { getActiveCompanyId, getCurrentUserActiveCompany } from '../core/current_user'
import type { Alert, AlertLevel, AlertTypesCompany } from '../core/records/alert'
import type { Company } from '../core/records/company'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'
import { storedRecord } from '../core/stored_record'

/** The rules of all the user's companies. */
const key = 'alert_types_company'

const getAll = () => storedRecord<AlertTypesCompany[]>(key, [])

/** They come with the user's companies; false when these bring none, and the old ones stay in use. */
export function downloadAlertTypesCompany(): boolean {
  const companies = getJSONFromLocalStorage<Company[]>('allCompanies', [])
  const rules = companies.flatMap(({ alert_types_company }) => alert_types_company ?? [])
  if (rules.length === 0) return false
  saveJSONInLocalStorage(rules, key)
  return true
}

/** Those in force. */
export const getAlertTypesCompanyByCompany = (companyId: number): AlertTypesCompany[] =>
  getAll().filter(({ company_id, active }) => company_id === companyId && active === true)

export const getAlertTypesCompanyById = (id: unknown): AlertTypesCompany | undefined =>
  getAll().find((rule) => rule.id === id)

/** Ids of forms and old records are texts. */
export function findAlertLevelById(id: unknown): AlertLevel | null {
  const number = Number.parseInt(String(id), 10)
  const known = getAlertTypesCompanyByCompany(getActiveCompanyId())
  const rules = known.length > 0 ? known : (getCurrentUserActiveCompany()?.alert_types_company ?? [])
  return (number && rules.find(({ alert_level }) => Number(alert_level?.id) === number)?.alert_level) || null
}

const severity = ({ level_id }: Alert) => Number.parseInt(String(level_id), 10) || 0

/** The colour of the most severe one. */
export function getAlertBadgeColor(alerts: Alert[]): string {
  const severest = [...alerts].sort((one, other) => severity(one) - severity(other)).at(-1)
  const color =
    severest?.alert_level?.color ||
    findAlertLevelById(severest?.level_id)?.color ||
    getAlertTypesCompanyById(severest?.alert_types_company_id)?.alert_level?.color ||
    '#fff'
  // It becomes part of a style, where an address would be called.
  return CSS.supports('color', color) ? color : '#fff'
}
