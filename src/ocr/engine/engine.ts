import type { TaxIdCandidate } from '../merchant_tax_id'
import { findDates, findTimes } from './dates'
import { findNumbers } from './document_number'
import { findTaxIds } from './identities'
import { findNames } from './merchant'
import type { Row } from './rows'
import { findTaxCountries, findTaxes } from './taxes'
import { findTotals } from './total'
import { type Dictionary, withDictionary } from './vocabulary'

/** What a receipt says. Lists of candidates have the best one first. */
export interface OcrEngineResult {
  version: string
  /** Of the words that were looked for. */
  locale: string
  cif: TaxIdCandidate[]
  business_name: string[]
  ticket_num: string[]
  /** "DD/MM/YYYY" */
  date: string[]
  /** "HH:mm" */
  hour: string[]
  amount: number[]
  /** The three lists go together: rates in percent, bases and what is due for them. */
  taxes: number[]
  bases: number[]
  quotas: number[]
  /** Where the taxes may be from by their name: anywhere when there is none, and who knows where without a list. */
  tax_countries?: string[]
}

/**
 * A wrong figure is worse than none: each counts where the receipt confirms it. A tax id proves itself by its own digits, a
 * tax by its base, a day by its name or its time, a total by its name or another place that says the same. What looks
 * doubtful, and stands alone, is left to the user.
 */
export function extractData(rows: Row[], version: string, locale: string, dictionary?: Dictionary): OcrEngineResult {
  const words = withDictionary(dictionary)
  const taxIds = findTaxIds(rows, words)
  const { totals, tip } = findTotals(rows, words)
  // No tax is due for a tip.
  const taxes = findTaxes(rows, words, totals[0] && totals[0] - tip)
  const dates = findDates(rows, words)
  // Without any of them it is a picture of something else, or a turned one.
  const isReceipt = taxIds.length + totals.length + dates.length > 0
  return {
    version,
    locale,
    cif: taxIds.map(({ value, country, info }) => ({ value, country, info })),
    business_name: isReceipt ? findNames(rows, words, taxIds[0]) : [],
    ticket_num: findNumbers(rows, words, taxIds),
    date: dates.map(({ date }) => date),
    hour: findTimes(rows, words, dates[0]?.row),
    amount: totals.map((cents) => cents / 100),
    taxes: taxes.map(({ rate }) => rate),
    bases: taxes.map(({ base }) => base / 100),
    quotas: taxes.map(({ quota }) => quota / 100),
    tax_countries: findTaxCountries(rows),
  }
}
