import type { Row } from './rows'

/**
 * Two decimals, whole thousands set apart or not; what goes on behind it is a date, a weight or a number. Nobody prints
 * "03,18": another digit has been taken for the zero.
 */
const money = /(?<![\d.,/-])-?(?!0[1-9] ?[.,])(\d{1,3}(?:[.,' ]\d{3})+|\d+) ?[.,] ?(\d{2})(?! ?%|[.,:/-]?\d)/g
const wholeMoney = /(?<![\d.,/:-])(\d{1,3}(?:[.,]\d{3})+|\d+)(?! ?%|[.,:/-]?\d)/g

const digits = (text: string) => text.replace(/\D/g, '')

/** The figures of money in a row, in cents. */
export const amountsIn = ({ plain }: Row): number[] =>
  [...plain.matchAll(money)].map(([text, whole = '', cents = '']) => {
    const amount = Number(digits(whole) + cents)
    return text.startsWith('-') ? -amount : amount
  })

/** Some currencies have no cents. */
export const wholeAmountsIn = ({ plain }: Row): number[] =>
  [...plain.matchAll(wholeMoney)].map(([text]) => Number(digits(text)) * 100)

/** What is left of a text behind its last figure of money. */
export const behindAmounts = (text: string): string => text.split(money).at(-1)!
