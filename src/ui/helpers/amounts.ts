import { getJSONFromLocalStorage } from '../../core/storage'
import type { Helpers } from '../templates'
import { amountSockets } from '../values/amounts'
import { type Amount, fillDecimals, getDecimalsOrDefault, round } from '../values/numbers'

const isNumber = (value: unknown) => !Number.isNaN(Number.parseFloat(String(value)))

export const amountHelpers: Helpers = {
  wholePart: (amount: Amount, decimals: unknown) => fillDecimals(amount, decimals)[0],
  decimalPart: (amount: Amount, decimals: unknown) => fillDecimals(amount, decimals)[1],

  /** Reads a text up to its first character that is no part of a number, and doesn't round. */
  fixAmount(value: unknown, decimals?: unknown, mark = ',') {
    const number = Number.parseFloat(String(value))
    if (Number.isNaN(number)) return ''
    return fillDecimals(number, getDecimalsOrDefault(decimals), mark || ',')
  },

  round: (value: Amount, decimals?: unknown) =>
    isNumber(value) ? round(value, getDecimalsOrDefault(decimals), true) : '',

  /** A limit of 0 shows in a filter; no limit doesn't. */
  zeroValue: (value: unknown) => (Number.parseFloat(String(value)) === 0 ? '0.00' : ''),

  getDistance(distance: Amount) {
    const metres = round(distance, 0)
    return metres > 1000 ? `${round(metres / 1000, 1, true)} km` : `${metres} m`
  },

  getCurrencySymbolOrCode: (code: string) => amountSockets.getCurrencySymbolOrCode(code),
  isFavouriteCurrency: (code: string) => code === getJSONFromLocalStorage('favourite_currency', null),
}
