import { globalConfig } from '../../core/config/global'
import { getActiveCompanyId } from '../../core/current_user'
import { modules } from '../../core/registry'
import { largeAmount, smallAmount } from '../../ui/values/amounts'
import { placesOf } from '../../ui/values/money'
import type { Amount } from '../../ui/values/numbers'
import { getCurrencySymbolOrCode } from './currencies'

const CURRENCY = 1
const DISTANCE = 2

/** Of the company at work, unless what is shown belongs to another one. */
export const distanceUnit = (companyId = getActiveCompanyId()): string =>
  modules.companyRepository.getCompanyDistanceUnit(companyId)

export const currencyUnit = (code?: string | null): string =>
  code ? getCurrencySymbolOrCode(code) : globalConfig.rates.defaultCurrencySymbol

/**
 * Templates may leave out what comes last; its place then holds the call record. A unit that was left out is the
 * currency, and the default one without a code. Distances can name the company that measures them instead.
 */
function unitOf(kind: unknown, codeOrCompany: unknown): string {
  const wanted = typeof kind === 'object' ? CURRENCY : kind
  if (wanted === DISTANCE)
    return distanceUnit(typeof codeOrCompany === 'number' ? codeOrCompany : undefined).toLowerCase()
  return wanted === CURRENCY ? currencyUnit(typeof codeOrCompany === 'string' ? codeOrCompany : undefined) : ''
}

/** A distance has a company, or nothing, where an amount has its currency. */
const decimalsFor = (amount: Amount, decimals: unknown, codeOrCompany: unknown) =>
  typeof codeOrCompany === 'string' ? placesOf(amount, { currency: codeOrCompany, decimals }) : decimals

export const getTicketAmount = (amount: Amount, decimals?: unknown, kind?: unknown, codeOrCompany?: unknown) =>
  largeAmount(amount, decimalsFor(amount, decimals, codeOrCompany), unitOf(kind, codeOrCompany))

export const getTicketAmountSmall = (amount: Amount, decimals?: unknown, kind?: unknown, codeOrCompany?: unknown) =>
  smallAmount(amount, decimalsFor(amount, decimals, codeOrCompany), unitOf(kind, codeOrCompany))
