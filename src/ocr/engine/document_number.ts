import { columnsOf, isInLine, type Row } from './rows'
import { patternOf, says, type Vocabulary } from './vocabulary'

/**
 * What may stand between the word and the number: "simplificada nº", "de venta", "de course n°", "#" ... The small letter
 * of "nº" is often taken for something else.
 */
const between =
  /^(?:[ :.-]*(?:simpl(?:ificada)?|sinplifikatua|electronica|recibo|number|numero|num|nr|d[ei] [a-z]+|n\.?[^ ]?(?=[ :.]))(?![a-z]))*[^a-z\d]*/

/** With a series before it, as in "FS A/10442". */
const value = /^(?:[a-z]{1,3} (?=[a-z\d]*\/\d+(?![/\d])))?(?=[a-z\d/.-]*\d)[a-z\d]+(?:[/.-][a-z\d]+)*/

const day = /^(?:\d{1,2}[-/.]\d{1,2}[-/.](?:20)?\d{2}|20\d{2}[-/.]\d{1,2}[-/.]\d{1,2})$/

/** What goes on behind it in this way is an amount or a rate. */
const amountOrRate = /^(?: ?[.,] ?\d{2}(?!\d|[/.:-]\d)| ?(?:%|€|\$|£|eur(?![a-z])))/

/** The number that follows there, as it is printed. */
function numberAt({ plain, text }: Row, start: number): string | undefined {
  const from = start + (plain.slice(start).match(between)?.[0].length ?? 0)
  const [number = ''] = plain.slice(from).match(value) ?? []
  const end = from + number.length
  const isOther = !number || day.test(number) || /^\d+\.\d{2}$/.test(number) || amountOrRate.test(plain.slice(end))
  return isOther ? undefined : text.slice(from, end)
}

interface Found {
  number: string
  score: number
}

/** What the merchant calls the document, the most likely first. */
export const findNumbers = (rows: Row[], words: Vocabulary): string[] =>
  rows
    .flatMap((row, index): Found[] => {
      const own = numberAfter(row, words.number, words)
      if (own) return [{ number: own, score: says(row, words.date) ? 2 : 3 }]
      const below = numberBelow(row, rows[index + 1], words)
      if (below) return [{ number: below, score: 1 }]
      const reference = numberAfter(row, words.reference, words)
      return reference ? [{ number: reference, score: 0 }] : []
    })
    .sort((one, other) => other.score - one.score)
    .map(({ number }) => number)

function numberAfter(row: Row, labels: string[], words: Vocabulary): string | undefined {
  for (const found of row.plain.matchAll(new RegExp(patternOf(labels), 'g'))) {
    // "Total factura" names an amount.
    const [before = ''] = row.plain.slice(0, found.index).match(/\D*$/) ?? []
    if (patternOf(words.total).test(before)) continue
    const start = found.index + found[0].length
    const number = numberAt(row, start)
    if (number) return number
  }
  return undefined
}

/** A heading has a line of its own, or a column. */
function numberBelow(row: Row, next: Row | undefined, words: Vocabulary): string | undefined {
  const headings = columnsOf(row).filter(({ text }) => patternOf(words.number).test(text) && !/\d/.test(text))
  return headings
    .flatMap((heading) => (next ? columnsOf(next).filter((column) => isInLine(column, heading)) : []))
    .map(({ start }) => numberAt(next!, start))
    .find((number) => number && number.length > 3)
}
