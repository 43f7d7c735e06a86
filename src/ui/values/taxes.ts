import type { TaxLine } from '../../core/records/tax_model'
import { round } from './numbers'

/** To the cent, halves away from zero: what is paid back is rounded as what was paid. */
export const toCents = (amount: number): number => Math.sign(amount) * round(Math.abs(amount), 2)

/** What an amount was before its tax; "0.00" when it can't be read. */
export const baseOf = (amount: unknown, rate: number | string): string =>
  toCents((Number.parseFloat(String(amount)) || 0) / (1 + Number(rate) / 100)).toFixed(2)

/** What base and tax of all lines come to. */
export const getSum = (lines: TaxLine[]): number =>
  toCents(lines.reduce((total, { p, b }) => total + Number(b) * (1 + Number(p) / 100), 0))

/** A cent may get lost in the rounding of each line. */
const TOLERANCE = 0.02

export function isValid(sum: number, amount: number | string): boolean {
  if (amount === 0) return sum === 0
  return Math.abs(sum - Number.parseFloat(String(amount))) < TOLERANCE - 1e-9
}
