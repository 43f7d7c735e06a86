import { amountsIn } from './amounts'
import { endsWith, isCalled, nameBefore, startsWith } from './names'
import type { Row } from './rows'
import { countriesByName, otherWords, says, type Vocabulary } from './vocabulary'

/** One rate of a receipt, in percent and cents. */
interface FoundTax {
  rate: number
  base: number
  quota: number
}

/** Value added taxes of the countries that receipts come from. */
const usualRates = [2.1, 2.6, 3.8, 4, 5, 5.5, 6, 7, 8, 8.1, 9, 10, 12, 13, 13.5, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25]

/** The countries that a receipt can be from by the name of its tax: any when there are none, and unknown ones without a name. */
export const findTaxCountries = (rows: Row[]): string[] | undefined =>
  countriesByName.find(({ names }) => rows.some((row) => says(row, names)))?.countries

const percent = /(\d{1,2}(?:[.,]\d{1,3})?) ?%/g
const bareNumber = /(?<![\d.,:/-])\d{1,2}(?:[.,]\d{1,2})?(?![\d.,:/-])/g

/** The rates of a row, each with what stands directly before and behind it. */
const ratesWithNames = (row: Row, pattern = percent) =>
  [...row.plain.matchAll(pattern)].map(({ 0: text, 1: number = text, index }) => ({
    rate: Number(number.replace(',', '.')),
    before: nameBefore(row, index),
    behind: row.plain.slice(index + text.length).split(/\d| {2}/)[0]!,
  }))

const numbersIn = (row: Row, pattern: RegExp) => ratesWithNames(row, pattern).map(({ rate }) => rate)

/** Rounding line by line can make up more than a cent. */
const isNear = (one: number, other: number) => Math.abs(one - other) <= 1.5

function taxIn(gross: number, rate: number): FoundTax {
  const base = Math.round(gross / (1 + rate / 100))
  return { rate, base, quota: gross - base }
}

const sumOf = (taxes: FoundTax[]) => taxes.reduce((sum, { base, quota }) => sum + base + quota, 0)

/** Two figures prove a rate: its base, its quota or their sum. They stand in its line, else the second one may be anywhere. */
function provenTaxes(rows: Row[], words: Vocabulary, most?: number): FoundTax[] {
  const inRows = rows.flatMap((row, index) => {
    const head = rows[index - 1]
    const own = isReduction(row, words) ? [] : ratesOf(row)
    const rates = own.length > 0 || !head || amountsIn(head).length > 0 ? own : numbersIn(head, percent)
    return provenBy(rates, amountsIn(row), amountsIn(row), most)
  })
  if (inRows.length > 0) return distinct(inRows)
  const all = rows.flatMap(amountsIn)
  return distinct(rows.flatMap((row) => provenBy(taxRatesOf(row, words), amountsIn(row), all, most)))
}

/** What the taxes of a receipt add up to, and whether they speak for an amount, or against it. */
export function readTaxes(rows: Row[], words: Vocabulary) {
  const sum = sumOf(provenTaxes(rows, words))
  const named = rows.filter((row) => says(row, words.tax))
  const figures = named.flatMap(amountsIn)
  const printed = [...new Set(named.flatMap((row) => numbersIn(row, percent)))]
  const rates = printed.length > 0 ? printed : usualRates
  const speakFor = (cents: number): number => {
    const others = figures.filter((one) => one > 0 && one !== cents)
    // A rate that isn't printed has to be met exactly.
    const hasOne = (wanted: number) => others.some((one) => (printed.length > 0 ? isNear(one, wanted) : one === wanted))
    if (cents === sum) return 1
    const isGross = rates.map((rate) => taxIn(cents, rate)).some(({ base, quota }) => hasOne(base) || hasOne(quota))
    if (isGross) return cents < sum ? 0 : 1
    return printed.some((rate) => hasOne((cents * rate) / 100)) ? -1 : 0
  }
  return { sum, speakFor }
}

/** What is left of the total after the proven rates belongs to the last one, whose figures may be unreadable. */
export function findTaxes(rows: Row[], words: Vocabulary, total: number | undefined): FoundTax[] {
  // Who holds income tax back pays less than what the taxes are due for.
  const isHeldBack = rows.some((row) =>
    ratesWithNames(row).some(({ before }) => isCalled(before, words.withheld, words)),
  )
  const isWhole = total !== undefined && !isHeldBack
  const found = provenTaxes(rows, words, isWhole ? total : undefined)
  if (!isWhole) return found

  const left = total - sumOf(found)
  const isOpen = (rate: number) => usualRates.includes(rate) && !found.some((tax) => tax.rate === rate)
  const printed = rows
    .filter((row) => !isReduction(row, words))
    .flatMap((row) => [...taxRatesOf(row, words), ...otherRatesOf(row, words)])
  const [open, ...others] = new Set(printed.filter(isOpen))
  if (left > 1 && open && others.length === 0) {
    const tax = taxIn(left, open)
    const own = rows.filter((row) => taxRatesOf(row, words).includes(open)).flatMap(amountsIn)
    const said = own.reduce((sum, one) => sum + one, 0)
    // Where the receipt says something else of this rate, a part of what is left has no tax.
    const isMeant = [0, left, tax.base, tax.quota].some((one) => isNear(one, said))
    return isMeant ? [...found, tax] : found
  }
  const isComplete = left <= 1 || !open
  if (found.length > 0 && isComplete) return found
  // Half of the taxes would be wrong ones: the user knows better.
  return open ? balancedTaxes(rows, total) : quotaAlone(rows, words, total)
}

/** "VAT at 20%", "of which 10% IVA": the tax is the word next to its rate. */
const taxRatesOf = (row: Row, words: Vocabulary) =>
  ratesWithNames(row)
    .filter(({ before, behind }) => endsWith(before, words.tax, words) || startsWith(behind, words.tax))
    .map(({ rate }) => rate)

/** An item has its rate in a column, or next to its price, and the name of a tax may be misread: just a word stands there. */
function otherRatesOf(row: Row, { small }: Vocabulary): number[] {
  if (!/[a-z]{2}/.test(row.plain)) return ratesOf(row)
  const hasPrice = amountsIn(row).length > 0
  return ratesWithNames(row)
    .filter(({ behind }) => otherWords(hasPrice ? behind : row.plain, small).length <= 1)
    .map(({ rate }) => rate)
}

/** A discount and a tip have their rates as well: "Suggested tip 20%", "10% off". */
const isReduction = (row: Row, words: Vocabulary) =>
  ratesWithNames(row).some(
    ({ before, behind }) => endsWith(before, words.reduction, words) || startsWith(behind, words.reduction),
  )

const distinct = (taxes: FoundTax[]) =>
  taxes.filter((tax, index) => taxes.findIndex(({ rate }) => rate === tax.rate) === index)

/** In a table the sign may stand in its head only: a line that begins with a rate, and has two amounts besides. */
function ratesOf(row: Row): number[] {
  const printed = numbersIn(row, percent)
  if (printed.length > 0 || /[a-z]{2}/.test(row.plain)) return printed
  return amountsIn(row).length >= 2 ? numbersIn(row, bareNumber).filter((rate) => usualRates.includes(rate)) : []
}

/** Prices of items can prove one another as well: what explains most of the total is meant. */
function provenBy(rates: number[], own: number[], others: number[], most = Number.POSITIVE_INFINITY): FoundTax[] {
  return rates.flatMap((rate) =>
    own
      .flatMap((one) => others.flatMap((other) => proofOf(rate, Math.min(one, other), Math.max(one, other))))
      .filter((tax) => sumOf([tax]) <= most + 1)
      .sort((one, other) => sumOf([other]) - sumOf([one]))
      .slice(0, 1),
  )
}

/** The larger figure is the base, or what was paid for it. */
function proofOf(rate: number, less: number, more: number): FoundTax[] {
  if (less <= 0) return []
  if (isNear((more * rate) / 100, less)) return [{ rate, base: more, quota: less }]
  const { base, quota } = taxIn(more, rate)
  return quota > 0 && isNear(quota, less) ? [{ rate, base, quota }] : []
}

/** Each line has its rate and one figure: they are right when they make up the total, with their taxes or without. */
function balancedTaxes(rows: Row[], total: number): FoundTax[] {
  const lines = rows.flatMap((row) => {
    const [rate, ...others] = numbersIn(row, percent)
    const amounts = amountsIn(row)
    return rate && others.length === 0 && amounts.length > 0
      ? [{ rate, first: amounts[0]!, last: amounts.at(-1)! }]
      : []
  })
  const sums = [
    lines.map(({ rate, last }) => taxIn(last, rate)),
    lines.map(({ rate, first }) => ({ rate, base: first, quota: Math.round((first * rate) / 100) })),
  ]
  const right = sums.find((taxes) => Math.abs(sumOf(taxes) - total) <= lines.length) ?? []
  const rates = new Set(right.map(({ rate }) => rate))
  return [...rates].map((rate) => taxIn(sumOf(right.filter((tax) => tax.rate === rate)), rate))
}

/** Only what is due is printed: the rate is the one that makes it out of the total. */
function quotaAlone(rows: Row[], words: Vocabulary, total: number): FoundTax[] {
  const isNamed = ({ plain }: Row) =>
    plain
      .split(/\d/)
      .slice(0, -1)
      .some((name) => endsWith(name, words.tax, words))
  const quotas = rows.filter(isNamed).flatMap(amountsIn)
  return usualRates
    .map((rate) => taxIn(total, rate))
    .filter((tax) => quotas.some((quota) => quota === tax.quota))
    .slice(0, 1)
}
