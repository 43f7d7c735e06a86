import { type Amount, fillDecimals, getDecimalsOrDefault, round } from './numbers'

/** What a field for an amount says of it in its `data-` attributes, and what a company sets for it. */
interface Money {
  currency?: string
  decimals?: unknown
}

/** What browsers say of these differs. */
const withoutCents = /^(BIF|CLP|DJF|GNF|IQD|ISK|JPY|KMF|KRW|PYG|RWF|UGX|VND|VUV|XAF|XOF|XPF)$/i
const inThousandths = /^(BHD|JOD|KWD|LYD|OMR|TND)$/i
/** Invoices can have cents, but prices have none. */
const mostlyWhole = /^(AFN|ALL|COP|HUF|IDR|IRR|KPW|LAK|LBP|MGA|MMK|PKR|SLL|SOS|SYP|YER)$/i

/** The decimals that a company sets are meant for money with cents: yen have none, and dinars three. */
export function decimalsOf({ currency = '', decimals }: Money): number {
  if (withoutCents.test(currency)) return 0
  return inThousandths.test(currency) ? 3 : getDecimalsOrDefault(decimals)
}

/** Whether a mark before three digits can only be that of thousands: "25.000" forints are no 25. */
export const isInThousands = (money: Money): boolean =>
  mostlyWhole.test(money.currency ?? '') || decimalsOf(money) === 0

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
