/** A number, or a text that somebody typed: its first "," is the decimal mark. What can't be read counts as 0. */
export type Amount = number | string | null | undefined

/**
 * Ten decimals, and fourteen digits in all, are enough for money, and few enough to drop what binary fractions leave
 * behind: in sums of millions that begins long before the tenth decimal.
 */
const clean = (value: number) => Number(Number(value.toFixed(10)).toPrecision(14))

function read(value: Amount): number {
  const number = Number.parseFloat(String(value).replace(',', '.'))
  return Number.isNaN(number) ? 0 : clean(number)
}

/** Ties go upwards: 2.5 gives 3, -2.5 gives -2. With a mark, the result is a text with all its decimals. */
export function round(value: Amount, decimals?: unknown): number
export function round(value: Amount, decimals: unknown, mark: string | true): string
export function round(value: Amount, decimals?: unknown, mark?: string | boolean): number | string {
  const places = Number(decimals ?? 0) || 0
  const factor = 10 ** places
  const rounded = Math.round(clean(read(value) * factor)) / factor
  return mark ? fillDecimals(rounded, places, mark) : rounded
}

/**
 * The whole and the decimal digits of a value, padded with zeros, never cut: joined by the mark (`true`: "."),
 * or as a pair without one.
 */
export function fillDecimals(value: Amount, decimals: unknown): [whole: string, decimals: string]
export function fillDecimals(value: Amount, decimals: unknown, mark: string | true): string
export function fillDecimals(value: Amount, decimals: unknown, mark?: string | boolean): string | [string, string] {
  const [whole = '', fraction = ''] = String(read(value)).split('.')
  const digits = fraction.padEnd(Number(decimals) || 0, '0')
  if (!mark) return [whole, digits]
  return digits ? whole + (mark === true ? '.' : mark) + digits : whole
}

/** How many decimals a configuration asks for; 2 where it doesn't say. */
export function getDecimalsOrDefault(decimals: unknown): number {
  const places = Number.parseInt(String(decimals), 10)
  return places >= 0 ? places : 2
}
