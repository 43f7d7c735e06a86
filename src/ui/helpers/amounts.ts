import { getJSONFromLocalStorage } from '../../core/storage'
import type { Helpers } from '../templates'
import { shortAmount } from '../values/amounts'
import { amountInField } from '../values/money'
import { type Amount, fillDecimals, getDecimalsOrDefault, round } from '../values/numbers'

const isNumber = (value: unknown) => !Number.isNaN(Number.parseFloat(String(value)))

export const amountHelpers: Helpers = {
  /** Reads a text up to its first character that is no part of a number, and doesn't round. */
  fixAmount(value: unknown, decimals?: unknown, mark = ',') {
    const number = Number.parseFloat(String(value))
    if (Number.isNaN(number)) return ''
    return fillDecimals(number, getDecimalsOrDefault(decimals), mark || ',')
  },

  round: (value: Amount, decimals?: unknown) =>
    isNumber(value) ? round(value, getDecimalsOrDefault(decimals), true) : '',

  /** Empty without an amount. */
  amountInField: (value: Amount, currency: string, decimals: unknown) =>
    isNumber(value) ? amountInField(value, { currency, decimals }) : '',

  shortAmount,
  getDistance(distance: Amount) {
    const metres = round(distance, 0)
    return metres > 1000 ? `${round(metres / 1000, 1, true)} km` : `${metres} m`
  },
  isFavouriteCurrency: (code: string) => code === getJSONFromLocalStorage('favourite_currency', null),
}
