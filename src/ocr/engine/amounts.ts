import type { Row } from './rows'

/** A figure of money in a row. */
export interface Amount {
  cents: number
  /** Where it stands in the text. */
  at: number
}

/** Two decimals, whole thousands set apart or not; what goes on behind it is a date, a weight or a number. */
const money = /(?<![\d.,/-])-?(\d{1,3}(?:[.,' ]\d{3})+|\d+) ?[.,] ?(\d{2})(?! ?%|[.,:/-]?\d)/g

const digits = (text: string) => text.replace(/\D/g, '')

export const amountsIn = ({ plain }: Row): Amount[] =>
  [...plain.matchAll(money)].map(({ 0: text, 1: whole = '', 2: cents = '', index }) => ({
    cents: Number(digits(whole) + cents) * (text.startsWith('-') ? -1 : 1),
    at: index,
  }))

/** Some currencies have no cents, and some tills leave out zeros. */
export const wholeAmountsIn = ({ plain }: Row): Amount[] =>
  [...plain.matchAll(/(?<![\d.,/:-])(\d{1,3}(?:[.,]\d{3})+|\d+)(?! ?%|[.,:/-]?\d)/g)].map(({ 0: text, index }) => ({
    cents: Number(digits(text)) * 100,
    at: index,
  }))
