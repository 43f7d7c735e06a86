import { amountsIn, wholeAmountsIn } from './amounts'
import type { Row } from './rows'
import { says, type Vocabulary } from './vocabulary'

/**
 * The amounts that may be the total, the most likely first. A total is named so, tends to be the highest amount and to be
 * repeated, with the card's payment or as the sum of other amounts.
 */
export function findTotals(rows: Row[], words: Vocabulary): number[] {
  const points = new Map<number, number>()
  const add = (cents: number, more: number) => cents > 0 && points.set(cents, (points.get(cents) ?? 0) + more)

  for (const [index, row] of rows.entries()) {
    const isTotal = says(row, words.total)
    const isOther = says(row, words.noTotal) && !says(row, words.sureTotal)
    let amounts = amountsIn(row)
    // Large letters may have pushed the amount into a line of its own.
    const next = rows[index + 1]
    if (isTotal && !isOther && amounts.length === 0 && next && !/[a-z]{4}/.test(next.plain)) amounts = amountsIn(next)
    if (isTotal && !isOther && amounts.length === 0) amounts = wholeAmountsIn(row)
    const last = amounts.at(-1)
    if (!last) continue
    const others = amounts.slice(0, -1).reduce((sum, { cents }) => sum + cents, 0)
    const isSum = amounts.length > 1 && Math.abs(others - last.cents) <= 1
    // The last line of a table of taxes is a total too, of bases and taxes.
    const isTable = amounts.length > 1 && !isSum
    if (isOther) add(last.cents, -4)
    else if (isTotal) add(last.cents, isTable ? 1 : 6)
    else if (says(row, words.paid)) add(last.cents, 3)
    else add(last.cents, isSum ? 2 : 1)
    if (says(row, words.sureTotal) && !isOther && !isTable) add(last.cents, 3)
  }
  addChange(rows, words, add)
  const highest = Math.max(...points.keys())
  add(highest, 1)
  return [...points]
    .filter(([, score]) => score > 0)
    .sort(([one, score], [other, otherScore]) => otherScore - score || other - one)
    .map(([cents]) => cents)
}

/** Who pays in cash gets change: the difference is the total. */
function addChange(rows: Row[], words: Vocabulary, add: (cents: number, more: number) => unknown): void {
  const lastIn = (list: string[]) =>
    amountsIn(rows.findLast((row) => says(row, list) && amountsIn(row).length > 0) ?? rows[0]!).at(-1)
  const [given, back] = [lastIn(words.cash), lastIn(words.change)]
  if (given && back && given.cents > back.cents) add(given.cents - back.cents, 3)
}
