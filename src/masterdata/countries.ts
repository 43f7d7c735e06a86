import { apiPath } from '../core/config/global'
import { getActiveCompanyId } from '../core/current_user'
import { logError } from '../core/logging'
import type { Country } from '../core/records/country'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import type { Answer, Headers } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { getStringFromLocalstorage, keyValues, saveJSONInLocalStorage } from '../core/storage'
import { storedRecord } from '../core/stored_record'

const listEntry = 'countries_list'
const favouriteEntry = 'favourite_country'

export const getCountriesFromApi = (headers?: Headers, params?: Record<string, unknown>): Promise<Answer<Country[]>> =>
  ask(apiPath('countries'), headers, params)

/** Nobody waits for it: without it the last list stays in use. */
export async function downloadCountries(): Promise<void> {
  try {
    saveJSONInLocalStorage(dataOf(await getCountriesFromApi()), listEntry)
  } catch (error) {
    logError(error, 'COUNTRIES_ERROR')
  }
}

export const getLocalCountries = (): Country[] => storedRecord<Country[]>(listEntry, [])

const findCountry = (code: string) => getLocalCountries().find((country) => country.code === code)

/** Of the company at work, unless another one is named. */
export const getCompanyCountry = (id = getActiveCompanyId()): string =>
  modules.companyRepository.getCompanyCountryCode(id)

/** The one that the user has marked, else the company's. */
export const getDefaultNewExpenseCountry = (): string => getFavouriteCountry() || getCompanyCountry()

/** Whether tax ids of the country can be checked. */
export const countryHasValidation = (code: string): boolean => findCountry(code)?.has_cif_validation ?? false

export const existsCountryCode = (code: string): boolean => findCountry(code) !== undefined

export const getTaxIdentifierByCountryCode = (code: string): string | null => findCountry(code)?.tax_identifier ?? null

export const getFavouriteCountry = (): string | null => getStringFromLocalstorage(favouriteEntry)
export const setFavouriteCountry = (code: string): void => keyValues.setItem(favouriteEntry, code)
export const removeFavouriteCountry = (): void => keyValues.removeItem(favouriteEntry)
