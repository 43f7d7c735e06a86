import type { Row } from './rows'
import { patternOf, says, type Vocabulary } from './vocabulary'

/**
 * What may stand between the word and the number: "simplificada nº", "de venta", "de course n°", "#" ... The small letter
 * of "nº" is often taken for something else.
 */
const between =
  /^(?:[ :.-]*(?:simpl(?:ificada)?|sinplifikatua|electronica|recibo|number|numero|num|nr|d[ei] [a-z]+|n\.?[^ ]?(?=[ :.]))(?![a-z]))*[^a-z\d]*/

/** With a series before it, as in "FS A/10442". */
const value = /^(?:[a-z]{1,3} (?=[a-z\d]*\/\d{4}))?(?=[a-z\d/.-]*\d)[a-z\d]+(?:[/.-][a-z\d]+)*/

const isOther = (text: string) => /\d[-/.]\d{1,2}[-/.]\d{2,4}$|^\d+[.,]\d{2}$/.test(text)

interface Found {
  number: string
  score: number
}

/** What the merchant calls the document, the most likely first. */
export const findNumbers = (rows: Row[], words: Vocabulary): string[] =>
  rows
    .flatMap((row, index): Found[] => {
      const own = numberAfter(row, words.number)
      if (own) return [{ number: own, score: says(row, words.date) ? 2 : 3 }]
      const below = numberBelow(row, rows[index + 1], words)
      if (below) return [{ number: below, score: 1 }]
      const reference = numberAfter(row, words.reference)
      return reference ? [{ number: reference, score: 0 }] : []
    })
    .sort((one, other) => other.score - one.score)
    .map(({ number }) => number)

function numberAfter({ plain, text }: Row, labels: string[]): string | undefined {
  for (const found of plain.matchAll(new RegExp(patternOf(labels), 'g'))) {
    const start = found.index + found[0].length
    const from = start + (plain.slice(start).match(between)?.[0].length ?? 0)
    const number = plain.slice(from).match(value)?.[0]
    if (number && !isOther(number)) return text.slice(from, from + number.length)
  }
  return undefined
}

/** A heading has a line of its own. */
function numberBelow(row: Row, next: Row | undefined, words: Vocabulary): string | undefined {
  if (!next || !says(row, words.number) || /\d/.test(row.plain)) return undefined
  const [number = ''] = next.plain.match(value) ?? []
  return number.length > 3 && !isOther(number) ? next.text.slice(0, number.length) : undefined
}
