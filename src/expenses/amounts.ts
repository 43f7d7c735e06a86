import { globalConfig } from '../core/config/global'
import { getActiveCompanyId } from '../core/current_user'
import { modules } from '../core/registry'
import { largeAmount, smallAmount } from '../ui/values/amounts'
import type { Amount } from '../ui/values/numbers'
import { getCurrencySymbolOrCode } from './currencies'

const CURRENCY = 1
const DISTANCE = 2

export const distanceUnit = (): string => modules.companyRepository.getCompanyDistanceUnit(getActiveCompanyId())

export const currencyUnit = (code?: string | null): string =>
  code ? getCurrencySymbolOrCode(code) : globalConfig.rates.defaultCurrencySymbol

/**
 * Templates may leave out what comes last; its place then holds the call record. A unit that was left out is the
 * currency, and the default one without a code.
 */
function unitOf(kind: unknown, currencyCode: unknown): string {
  const wanted = typeof kind === 'object' ? CURRENCY : kind
  if (wanted === DISTANCE) return distanceUnit().toLowerCase()
  return wanted === CURRENCY ? currencyUnit(typeof currencyCode === 'string' ? currencyCode : undefined) : ''
}

export const getTicketAmount = (amount: Amount, decimals?: unknown, kind?: unknown, currencyCode?: unknown) =>
  largeAmount(amount, decimals, unitOf(kind, currencyCode))

export const getTicketAmountSmall = (amount: Amount, decimals?: unknown, kind?: unknown, currencyCode?: unknown) =>
  smallAmount(amount, decimals, unitOf(kind, currencyCode))
