import type { FoundTaxId } from './identities'
import { headingOf, isCalled, nameBefore, startsWith } from './names'
import type { Row } from './rows'
import { otherWords, patternOf, type Vocabulary } from './vocabulary'

/** With a series before it, as in "FS A/10442". */
const number =
  /(?<![a-z\d.,/-]|\d:)(?:(?!no )[a-z]{1,3} (?=[a-z\d]*\/\d+(?![/\d])))?(?=[a-z\d/.-]*\d)[a-z\d]+(?:[/.-][a-z\d]+)*/g

/** The small letter of "nº" is often taken for something else. */
const sign = /(?<![a-z\d])n\.?[^ r]?(?=[ :.]|$)/g
const withSigns = (row: Row): Row => ({
  ...row,
  plain: row.plain.replace(sign, ({ length }) => 'no'.padEnd(length).slice(0, length)),
})

const dayOrAmount = /^(?:\d{1,2}[-/.]\d{1,2}[-/.](?:20)?\d{2}|20\d{2}[-/.]\d{1,2}[-/.]\d{1,2}|\d+\.\d{2})$/

/** What goes on behind it in this way is an amount, a rate or a time. */
const goesOn = /^(?: ?[.,] ?\d{2}(?!\d|[/.:-]\d)| ?(?:%|€|\$|£|eur(?![a-z]))|[:h]\d)/

/** Whether it names a document, and nothing else. */
export const isDocument = (name: string, words: Vocabulary): boolean => isCalled(name, words.number, words)

/** How much a name says of the document's number: 0 for the most, and -1 for nothing. */
function rankOf(name: string, number: string, words: Vocabulary): number {
  if (isCalled(name, words.total, words)) return -1
  const { purchase, small, sign } = words
  const others = otherWords(name, words.number, purchase, small).length
  // What it is for comes second: "Reçu de course", "Toll receipt".
  if (patternOf(words.number).test(name) && others <= 1) return number.length < 3 ? 3 : others
  return number.length > 2 && (number.includes(' ') || isCalled(name, sign, words)) ? 2 : -1
}

/** What the merchant calls the document, the most likely first: a table, a till and a turn have shorter numbers. */
export function findNumbers(rows: Row[], words: Vocabulary, taxIds: FoundTaxId[] = []): string[] {
  const found = rows.map(withSigns).flatMap((row, index, all) =>
    [...row.plain.matchAll(number)]
      .filter(
        ({ 0: text, index: start }) => !(dayOrAmount.test(text) || goesOn.test(row.plain.slice(start + text.length))),
      )
      .map(({ 0: text, index: start }) => {
        const heading = headingOf(row, all[index - 1], start, words)
        const rank = rankOf(heading ?? nameBefore(row, start), text, words)
        // The columns of a narrow table can't be told apart: the first value belongs to the first name.
        const isFirst = rank < 0 && heading && startsWith(heading, words.number)
        return { number: row.text.slice(start, start + text.length), rank: isFirst ? 0 : rank }
      }),
  )
  return found
    .filter(({ number, rank }) => rank >= 0 && !taxIds.some(({ value }) => value === number))
    .sort((one, other) => one.rank - other.rank || other.number.length - one.number.length)
    .map(({ number }) => number)
}
