import { keyValues, saveJSONInLocalStorage } from '../core/storage'
import { storedRecord } from '../core/stored_record'
import { type Currency, getCurrency } from './currencies'

/** Those of this run come to the head, the last one first. */
let popular: Currency[] = [
  { code: 'USD', symbol: '$', name: 'United States Dollar' },
  { code: 'GBP', symbol: '£', name: 'British Pound' },
  { code: 'MXN', symbol: '$', name: 'Mexican Peso' },
  { code: 'EUR', symbol: '€', name: 'Euro' },
]

export function getPopularCurrencies(): Currency[] {
  const last = storedRecord<Currency | null>('currency-last', null)
  if (last) popular = [last, ...popular.filter(({ code }) => code !== last.code)]
  return popular
}

export const setLastCurrency = (code: string): void => saveJSONInLocalStorage(getCurrency(code), 'currency-last')

/** The currency that new expenses start with. */
export const getFavouriteCurrency = () => storedRecord<string | null>('favourite_currency', null)

/** A second choice of the same takes it back. */
export function toggleFavouriteCurrency(code: string): void {
  if (code === getFavouriteCurrency()) keyValues.removeItem('favourite_currency')
  else saveJSONInLocalStorage(code, 'favourite_currency')
}
