import type { Expense } from '../core/records/expense'
import { modules } from '../core/registry'
import { settingsRepository } from '../core/settings'
import { expenseModel } from '../core/state_models'

type TaxId = string | null | undefined

/** Without blanks and without its first dash, in capitals. */
export const normalizeCif = (cif: TaxId): TaxId => (cif ? cif.replaceAll(' ', '').replace('-', '').toUpperCase() : cif)

const europe = 'ES PT FR IT DE GB NL BE AT PL IE GR SE DK FI CZ HU RO BG HR SK SI LT LV EE CY MT LU'
const others = 'MX AR CL CO PE BR UY EC VE PA CH NO US CA AD MC SM'
const leadingCountry = new RegExp(`^(?:${`${europe} ${others}`.replaceAll(' ', '|')})[-\\s]?`)

/** Without its country as well. Only for comparing, since a tax id may be written either way. */
export const normalizeCifForComparison = (cif: TaxId): TaxId => cif && normalizeCif(cif)!.replace(leadingCountry, '')

/** A service names the country before the tax id; forms don't. */
export function cleanCountryCodeFromCif(cif: string, countryCode: string): string {
  const trimmed = cif.trim()
  const own = trimmed.startsWith(countryCode) ? trimmed.slice(countryCode.length) : trimmed
  return own.replace(/\W/g, '')
}

/** A tax id that an engine has found on a receipt. */
export interface TaxIdCandidate {
  value: string
  /** Two letters. */
  country?: string
  info?: { valid?: boolean }
}

/** The merchant's: a receipt often names the customer's company too. */
export function selectBestCandidateCif(identities: TaxIdCandidate[], currentCompanyCif: TaxId): string | null {
  const mayBeOwn = settingsRepository.getSettings('allow_cif_from_same_company', false)
  const candidates = identities.filter(
    ({ value }) => mayBeOwn || normalizeCif(value) !== normalizeCif(currentCompanyCif),
  )
  return (candidates.find(({ info }) => info?.valid === true) ?? candidates[0])?.value ?? null
}

/** The country that an expense's tax id is from: the user's choice, what is stored, what the tax id says, the company's. */
export function getCountryCode({ country_code, cif }: Partial<Expense>): string {
  const { existsCountryCode, getCompanyCountry } = modules.countryRepository
  const prefix = cif?.match(/^[A-Z]{2}/)?.[0]
  const own = prefix && existsCountryCode(prefix) ? prefix : undefined
  return expenseModel.getData('country_code') || country_code || own || getCompanyCountry()
}
