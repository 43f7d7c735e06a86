import { activeEnvironment } from '../../core/config/global'
import type { TaxLine } from '../../core/records/tax_model'
import { decimalsOf } from './money'
import { round } from './numbers'

/** To the cent, halves away from zero: what is paid back is rounded as what was paid. */
export const toCents = (amount: number): number => Math.sign(amount) * round(Math.abs(amount), 2)

/** What an amount was before its tax; "0.00" when it can't be read. */
export const baseOf = (amount: unknown, rate: number | string): string =>
  toCents((Number.parseFloat(String(amount)) || 0) / (1 + Number(rate) / 100)).toFixed(2)

/** What base and tax of all lines come to. */
export const getSum = (lines: TaxLine[]): number =>
  toCents(lines.reduce((total, { p, b }) => total + Number(b) * (1 + Number(p) / 100), 0))

/** A cent may get lost in the rounding of each line, or a whole yen. */
const toleranceOf = (currency?: string) => (decimalsOf({ currency }) === 0 ? 2 : 0.02)

export function isValid(sum: number, amount: number | string, currency?: string): boolean {
  if (amount === 0) return sum === 0
  return Math.abs(sum - Number.parseFloat(String(amount))) < toleranceOf(currency) - 1e-9
}

/** In Mexico an invoice can have more taxes than its lines show. */
export const mustAddUp = (): boolean => activeEnvironment().host_identifier !== 'MX'

/** The only line of an expense has its base from the amount, unless the user has written one. */
export function withBase(lines: TaxLine[], amount: number): TaxLine[] {
  const [line] = lines
  if (!line || lines.length > 1 || Number(line.b) !== 0) return lines
  return [{ ...line, b: baseOf(amount, line.p) }]
}

/**
 * The lines of an amount that is exchanged for another in the company's `currency`; those that don't make it up are none of
 * its own.
 */
export const exchangeBases = (lines: TaxLine[], amount: number, exchanged: number, currency: string): TaxLine[] =>
  withBase(
    isValid(getSum(lines), amount, currency)
      ? lines.map(({ p, b }) => ({ p, b: toCents((Number(b) * exchanged) / amount) }))
      : lines,
    exchanged,
  )
