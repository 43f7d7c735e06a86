import { columnsOf, isInLine, type Row } from './rows'
import { patternOf, saysOnly, type Vocabulary } from './vocabulary'

/**
 * What a receipt calls a value stands directly before it: behind the last figure of its column, else in a column before it.
 * A word anywhere else says nothing of it.
 */
export function nameBefore({ plain }: Row, start: number): string {
  const [own = '', ...before] = plain.slice(0, start).split('  ').reverse()
  const name = own.split(/\d/).at(-1)!
  return /[a-z]/.test(name) || /\d/.test(own)
    ? name
    : (before.find((text) => /[a-z]/.test(text) && !/\d/.test(text)) ?? '')
}

/** Or it stands on top of its column: the line above then holds names only. A line of a single column may be any sentence. */
export function headingOf(row: Row, above: Row | undefined, start: number, words: Vocabulary): string | undefined {
  const columns = columnsOf(row)
  const column = columns.findLast((one) => one.start <= start)!
  if (!above || /\d/.test(above.plain) || /[a-z\d]/.test(row.plain.slice(column.start, start))) return undefined
  const headings = columnsOf(above)
  const heading = headings.find((one) => columns.find((other) => isInLine(other, one)) === column)
  return heading && (headings.length > 1 || saysOnly(heading.text, ...Object.values(words))) ? heading.text : undefined
}

export const nameOf = (row: Row, above: Row | undefined, start: number, words: Vocabulary): string =>
  headingOf(row, above, start, words) ?? nameBefore(row, start)

/** Whether a name is one of the list as a whole: a sentence, which may hold any of the words, names nothing. */
export const isCalled = (
  name: string,
  list: string[],
  { purchase, small }: Vocabulary,
  ...besides: string[][]
): boolean => patternOf(list).test(name) && saysOnly(name, list, purchase, small, ...besides)

/** Whether the word next to a value is one of the list: "of which VAT at", "BTW included". */
export const endsWith = (name: string, list: string[], { small }: Vocabulary): boolean =>
  new RegExp(`${patternOf(list).source}(?:[^a-z]|(?<![a-z])[a-z](?![a-z])|${patternOf(small).source})*$`).test(name)

export const startsWith = (name: string, list: string[]): boolean =>
  new RegExp(`^[^a-z]*${patternOf(list).source}`).test(name)
