import type { Row } from './rows'
import { says, type Vocabulary } from './vocabulary'

/** The first letters of the months in the languages of receipts, by their number. */
const months = [
  'jan ene gen urt xan',
  'feb fev fevr ots',
  'mar marz mars mrz',
  'apr abr avr api',
  'may mai mag maig mei',
  'jun juin giu jui eka',
  'jul juil lug uzt',
  'aug ago aou abu',
  'sep set irai',
  'oct okt ott out urr',
  'nov aza',
  'dec dic dez des abe',
].map((names) => names.split(' '))

/** The longest beginning decides: "juil" is July, "juin" is June. */
function monthNamed(name: string): number {
  const fits = months.map((names) =>
    Math.max(0, ...names.filter((start) => name.startsWith(start)).map((start) => start.length)),
  )
  const longest = Math.max(...fits)
  return longest > 0 ? fits.indexOf(longest) + 1 : 0
}

const separated = /(?<![\d.,])(\d{1,4}) ?([-/.]) ?(\d{1,2}|[a-z]{3,10})\.? ?\2 ?(\d{4}|\d{2})(?!\d|[.,]\d)/g
const dayFirst = /(?<!\d)(\d{1,2})(?:st|nd|rd|th|er|\.)? ?(?:de |d')?([a-z]{3,10})\.?,? ?(?:de |del )?(\d{4})(?!\d)/g
const monthFirst = /(?<![a-z])([a-z]{3,10})\.? (\d{1,2})(?:st|nd|rd|th)?,? (\d{4})(?!\d)/g

interface Found {
  parts: [day: number, month: number, year: number]
  /** Day and month may have changed places. */
  isOpen?: boolean
}

const fullYear = (year: string) => (year.length === 2 ? 2000 + Number(year) : Number(year))

function* datesIn({ plain }: Row): Generator<Found> {
  for (const [, one = '', , two = '', three = ''] of plain.matchAll(separated)) {
    const month = Number(two) || monthNamed(two)
    if (one.length === 4) yield { parts: [Number(three), month, Number(one)] }
    else yield { parts: [Number(one), month, fullYear(three)], isOpen: month === Number(two) }
  }
  for (const [, day, month = '', year = ''] of plain.matchAll(dayFirst))
    yield { parts: [Number(day), monthNamed(month), Number(year)] }
  for (const [, month = '', day, year = ''] of plain.matchAll(monthFirst))
    yield { parts: [Number(day), monthNamed(month), Number(year)] }
}

/** In the United States an address ends so, and a date begins with its month. */
const americanAddress = /(?<![A-Z])[A-Z]{2},? \d{5}(?:-\d{4})?(?!\d)/

const isDay = (day: number, month: number, year: number) =>
  year >= 2000 && year < 2100 && month >= 1 && month <= 12 && day >= 1 && day <= new Date(year, month, 0).getDate()

const timePattern = /(?<![a-z\d.,:/-])([01]?\d|2[0-3]) ?[:h] ?([0-5]\d)(?::[0-5]\d)?(?! ?[-–a] ?\d|\d) ?([ap])?\.?m?/g

/** Days as "DD/MM/YYYY", the most likely first, and the row of each. */
export function findDates(rows: Row[], words: Vocabulary): { date: string; row: Row }[] {
  const found = rows.flatMap((row, index) =>
    [...datesIn(row)].map((date) => ({
      ...date,
      row,
      score:
        (says(row, words.date) || (rows[index - 1] && isBareLabel(rows[index - 1]!, words)) ? 3 : 0) +
        (row.plain.match(timePattern) ? 2 : 0) -
        (says(row, words.noDate) ? 4 : 0),
    })),
  )
  const open = found.filter(({ isOpen }) => isOpen)
  const isMonthFirst =
    open.every(({ parts }) => parts[0] <= 12) &&
    (open.some(({ parts }) => parts[1] > 12) || rows.some(({ text }) => americanAddress.test(text)))
  return found
    .map(({ parts: [one, two, year], isOpen, row, score }) => {
      const [day, month] = isMonthFirst && isOpen ? [two, one] : [one, two]
      return { day, month, year, row, score }
    })
    .filter(({ day, month, year }) => isDay(day, month, year))
    .sort((one, other) => other.score - one.score)
    .map(({ day, month, year, row }) => ({ date: [padded(day), padded(month), year].join('/'), row }))
}

const isBareLabel = (row: Row, words: Vocabulary) => row.plain.length < 12 && says(row, words.date)
const padded = (value: number) => String(value).padStart(2, '0')

/** Times as "HH:mm": that of the day comes first. */
export function findTimes(rows: Row[], words: Vocabulary, dayRow?: Row): string[] {
  return rows
    .flatMap((row) =>
      [...row.plain.matchAll(timePattern)].map(([, hour, minute, half]) => ({
        time: `${padded((Number(hour) % (half ? 12 : 24)) + (half === 'p' ? 12 : 0))}:${minute}`,
        score: (row === dayRow ? 3 : 0) + (says(row, words.time) ? 2 : 0) - (says(row, words.noTime) ? 4 : 0),
      })),
    )
    .sort((one, other) => other.score - one.score)
    .map(({ time }) => time)
}
