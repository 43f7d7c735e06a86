import { round } from './numbers'

/** To the cent, halves away from zero: what is paid back is rounded as what was paid. */
export const toCents = (amount: number): number => Math.sign(amount) * round(Math.abs(amount), 2)

/** What an amount was before its tax; "0.00" when it can't be read. */
export const baseOf = (amount: unknown, rate: number | string): string =>
  toCents((Number.parseFloat(String(amount)) || 0) / (1 + Number(rate) / 100)).toFixed(2)
