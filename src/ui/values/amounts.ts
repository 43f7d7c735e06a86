import { globalConfig } from '../../core/config/global'
import { socket } from '../../core/socket'
import { escapeMarkup, safeMarkup } from '../templates'
import { type Amount, fillDecimals, getDecimalsOrDefault } from './numbers'

export const amountSockets = {
  /** The symbol of a currency, or its code where it has none; answered by whoever keeps the list of currencies. */
  getCurrencySymbolOrCode: socket<(code: string) => string>((code) => code),
}

export const isCurrencyValid = (code: string | null | undefined): boolean =>
  code?.length === globalConfig.rates.currencyLength

/** An amount that is read at a glance: the whole part leads, decimals and unit stand back. */
export function largeAmount(amount: Amount, decimals: unknown, unit: string) {
  const [whole, fraction] = fillDecimals(amount, getDecimalsOrDefault(decimals))
  return safeMarkup(`${whole}<span class="amount-rest">${escapeMarkup(withUnit(fraction, unit))}</span>`)
}

/** The same in one plain text. */
export function smallAmount(amount: Amount, decimals: unknown, unit: string): string {
  const [whole, fraction] = fillDecimals(amount, getDecimalsOrDefault(decimals))
  return whole + withUnit(fraction, unit)
}

/** The figure of a limit, or one within a sentence, whose unit stands beside it: a whole one goes without decimals. */
export const shortAmount = (amount: Amount): string =>
  amount == null ? '' : smallAmount(amount, Number.isInteger(Number(amount)) ? 0 : 2, '')

const withUnit = (fraction: string, unit: string) => (fraction && `,${fraction}`) + (unit && ` ${unit}`)
