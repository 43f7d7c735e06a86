import { sortBy, uniq } from 'lodash-es'
import { feedbackModal } from '../navigation/modals'
import { findText } from '../ui/localization'
import { searchRows } from '../ui/selector/search_rows'
import {
  getCompanyCountry,
  getFavouriteCountry,
  getLocalCountries,
  removeFavouriteCountry,
  setFavouriteCountry,
} from './countries'

/** Offers all countries; whoever opens the list answers taps on `js-on-country-selected`. */
export function showCountries(current?: string): Promise<unknown> {
  const named = getLocalCountries()
    .filter(({ label }) => label)
    .map((country) => ({ ...country, i18n: findText(country.label.toLowerCase()) }))
  const likely = uniq([current, getFavouriteCountry(), getCompanyCountry()])
  const place = ({ code }: { code: string }) => (likely.includes(code) ? likely.indexOf(code) : likely.length)
  return feedbackModal('show', 'countries_selector_list', 'center', {
    countries: sortBy(named, place, 'i18n'),
    current_country_code: current,
    favourite_country: getFavouriteCountry(),
  })
}

/** Makes a country the user's favourite, in place of any other; a second tap takes that back. */
export function onFavouriteCountrySelected(star: HTMLElement): void {
  const code = star.dataset.code!
  if (getFavouriteCountry() === code) removeFavouriteCountry()
  else setFavouriteCountry(code)
  for (const other of document.querySelectorAll<HTMLElement>('.mensaje .js-on-favourite-country-selected'))
    other.ariaPressed = String(other.dataset.code === getFavouriteCountry())
}

export function onSearchCountries(input: HTMLElement): void {
  const rows = document.querySelectorAll<HTMLElement>('.mensaje .country-pill')
  searchRows(rows, (input as HTMLInputElement).value, ({ dataset }) => dataset.search ?? '')
}
