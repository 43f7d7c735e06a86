import { keyValues, saveJSONInLocalStorage } from '../../core/storage'
import { Store } from '../../core/store'
import { storedRecord } from '../../core/stored_record'
import { type Currency, getCurrency } from './currencies'

const usual: Currency[] = [
  { code: 'USD', symbol: '$', name: 'United States Dollar' },
  { code: 'GBP', symbol: '£', name: 'British Pound' },
  { code: 'MXN', symbol: '$', name: 'Mexican Peso' },
  { code: 'EUR', symbol: '€', name: 'Euro' },
]

const entry = 'popular_currencies'

/** Those that the user has chosen in this run come to the head, the last one first. */
export function getPopularCurrencies(): Currency[] {
  const known = Store.getData<Currency[]>(entry) ?? usual
  const last = storedRecord<Currency | null>('currency-last', null)
  if (!last) return known
  const popular = [last, ...known.filter(({ code }) => code !== last.code)]
  Store.setData(entry, popular)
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
