import { feedbackModal } from '../../navigation/modals'
import { type Currency, getCurrencies } from './currencies'
import { getFavouriteCurrency, getPopularCurrencies, toggleFavouriteCurrency } from './popular_currencies'
import { changeableForm, updateTicketCurrency } from './ticket_currency'

/** Names currencies in the user's language: the rates service does it in English. */
function inLanguage(currencies: Currency[]): Currency[] {
  const { lang } = document.documentElement
  if (lang.startsWith('en')) return currencies
  const names = new Intl.DisplayNames(lang, { type: 'currency', fallback: 'none' })
  const nameOf = ({ code, name }: Currency) => (/^[a-z]{3}$/i.test(code) && names.of(code)) || name
  return currencies.map((currency) => ({ ...currency, name: nameOf(currency) }))
}

/** Offers the currencies that people use most, unless the form's currency can't be changed. */
export function selectCurrencyFromPopularsEventHandler(): void {
  if (!changeableForm()) return
  void feedbackModal('show', 'rates_selector_currency_populars', 'center', {
    currencies: inLanguage(getPopularCurrencies()),
  })
}

/** A currency, or the entry that leads to all of them. */
export async function chooseCurrencyFromPopularsEventHandler({ dataset }: HTMLElement): Promise<void> {
  if (dataset.code === 'another') {
    void feedbackModal('show', 'rates_search_currencies_list', 'center', {
      currencies: inLanguage(Object.values(getCurrencies() ?? {}).flatMap((one) => one ?? [])),
    })
    return
  }
  void feedbackModal('hide')
  await updateTicketCurrency(dataset.code)
}

/** The star of the currency that new expenses start with. */
export function chooseFavouriteCurrency(chosen: HTMLElement): void {
  toggleFavouriteCurrency(chosen.dataset.code!)
  const favourite = getFavouriteCurrency()
  for (const star of document.querySelectorAll<HTMLElement>('.mensaje .js-on-favourite-currency-selected')) {
    star.ariaPressed = String(star.dataset.code === favourite)
  }
}
