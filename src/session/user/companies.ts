import { globalConfig } from '../../core/config/global'
import type { Company } from '../../core/records/company'
import { getJSONFromLocalStorage } from '../../core/storage'
import { storedRecord } from '../../core/stored_record'

interface Currency {
  code?: string
  symbol?: string
  name?: string
}

type Id = number | string | undefined

/** Also among the companies that are closed to the app. */
export function findCompanyById(id: Id): Company | undefined {
  const companies = storedRecord<Company[]>('allCompanies', [])
  return companies.find((company) => company.id === Number.parseInt(String(id), 10))
}

export const getCompanyCountryCode = (id?: Id): string =>
  findCompanyById(id)?.country_id || globalConfig.countries.default

export const getCompanyCurrencyCode = (id?: Id): string =>
  findCompanyById(id)?.currency || globalConfig.rates.defaultCurrency

/** A currency that the rates service does not list has no symbol but the euro's. */
function getCompanyCurrencyObj(id?: Id): Currency {
  const code = getCompanyCurrencyCode(id)
  const { defaultCurrency, defaultCurrencySymbol } = globalConfig.rates
  const listed = getJSONFromLocalStorage<Record<string, Currency>>('currency-list', {})[code]
  return listed ?? (code === defaultCurrency ? { code, symbol: defaultCurrencySymbol } : { code })
}

export function getCompanyCurrencySymbolOrCode(id?: Id): string {
  const { symbol, code } = getCompanyCurrencyObj(id)
  return symbol || code || getCompanyCurrencyCode(id)
}

export const getCompanyDistanceUnit = (id?: Id): string =>
  findCompanyById(id)?.distance_unit || globalConfig.units.distance.default
