import { memoize } from 'lodash-es'
import { type Amount, fillDecimals, getDecimalsOrDefault, round } from './numbers'

/** What a field for an amount says of it in its `data-` attributes, and what a company sets for it. */
interface Money {
  currency?: string
  decimals?: unknown
}

const centsOf = memoize((currency: string): number => {
  if (!/^[a-z]{3}$/i.test(currency)) return 2
  return new Intl.NumberFormat('en', { style: 'currency', currency }).resolvedOptions().maximumFractionDigits ?? 2
})

/** The decimals that a company sets are meant for money with cents: yen have none, and dinars three. */
export function decimalsOf({ currency = '', decimals }: Money): number {
  const cents = centsOf(currency)
  return cents === 2 ? getDecimalsOrDefault(decimals) : cents
}

/** For showing an amount: some are stored with cents, also where nobody should count them. */
export function placesOf(amount: Amount, money: Money): number {
  const [, cents] = fillDecimals(amount, 0)
  return decimalsOf(money) || (cents ? getDecimalsOrDefault(money.decimals) : 0)
}

/** An amount as its field has it: what somebody has entered stays. */
export function amountInField(amount: Amount, money: Money): string {
  const rounded = round(amount, Math.max(decimalsOf(money), getDecimalsOrDefault(money.decimals)))
  return fillDecimals(rounded, placesOf(rounded, money), true)
}
