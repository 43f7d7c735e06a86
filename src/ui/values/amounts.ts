import { globalConfig } from '../../core/config/global'
import { socket } from '../../core/socket'
import { escapeMarkup, safeMarkup } from '../templates'
import { type Amount, fillDecimals, getDecimalsOrDefault } from './numbers'

export const amountSockets = {
  /** The symbol of a currency, or its code where it has none; answered by whoever keeps the list of currencies. */
  getCurrencySymbolOrCode: socket<(code: string) => string>((code) => code),
}

/** An amount and its unit. Mileage shows the default distance unit, whatever the company's is. */
export function getTicketAmount(amount: Amount, decimals: unknown, typeId: unknown, currencyCode?: string): string {
  return `${fillDecimals(amount, getDecimalsOrDefault(decimals), ',')} ${unit(typeId, currencyCode)}`
}

function unit(typeId: unknown, currencyCode?: string): string {
  if (typeId === globalConfig.entities.KM_ID) return globalConfig.units.distance.default
  return currencyCode ? amountSockets.getCurrencySymbolOrCode(currencyCode) : globalConfig.rates.defaultCurrencySymbol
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

const withUnit = (fraction: string, unit: string) => (fraction && `,${fraction}`) + (unit && ` ${unit}`)
