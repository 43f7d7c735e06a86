import { amountsIn, behindAmounts } from './amounts'
import { columnsOf, isInLine, type Row } from './rows'
import { patternOf, says, type Vocabulary } from './vocabulary'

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
  'sep sept set irai',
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
/** Of two digits only where nothing but a time follows: "2 mar 24" may be the price of something. */
const year = String.raw`(?<year>\d{4}(?!\d)|'?[2-9]\d(?=$| {2}| \d{1,2}[:h]\d{2}))`
const dayFirst = new RegExp(
  String.raw`(?<!\d)(?<day>\d{1,2})(?:st|nd|rd|th|er|\.)? ?(?:de |d')?(?<month>[a-z]{3,10})\.?,? ?(?:de |del )?${year}`,
  'g',
)
const monthFirst = new RegExp(
  String.raw`(?<![a-z])(?<month>[a-z]{3,10})\.? (?<day>\d{1,2})(?:st|nd|rd|th)?,? ${year}`,
  'g',
)

interface Found {
  parts: [day: number, month: number, year: number]
  /** Day and month may have changed places. */
  isOpen?: boolean
  /** Where it stands in its row. */
  start: number
  end: number
}

/** No day and no month begins with an 8 or a 9: a zero that has a stroke or a dot has been taken for it. */
const dayOrMonth = (digits: string) => Number(digits.replace(/^[89](?=\d$)/, '0'))

const fullYear = (year: string) => (year.length === 4 ? Number(year) : 2000 + Number(year.slice(-2)))

const placeOf = ({ 0: text, index }: RegExpExecArray) => ({ start: index, end: index + text.length })

function* datesIn(row: Row, words: Vocabulary): Generator<Found> {
  for (const match of row.plain.matchAll(separated)) {
    const [, one = '', , two = '', three = ''] = match
    const numberOf = one.length === 4 || three.length === 4 ? dayOrMonth : Number
    const month = numberOf(two) || monthNamed(two)
    if (one.length === 4) yield { parts: [numberOf(three), month, Number(one)], ...placeOf(match) }
    else yield { parts: [numberOf(one), month, fullYear(three)], isOpen: /\d/.test(two), ...placeOf(match) }
  }
  for (const match of [dayFirst, monthFirst].flatMap((pattern) => [...row.plain.matchAll(pattern)])) {
    const { day, month = '', year = '' } = match.groups!
    const isSure = year.length === 4 || months.flat().includes(month) || says(row, words.date)
    if (isSure) yield { parts: [Number(day), monthNamed(month), fullYear(year)], ...placeOf(match) }
  }
}

/** In the United States an address ends so, and a date begins with its month. */
const americanAddress = /(?<![A-Z])[A-Z]{2},? \d{5}(?:-\d{4})?(?!\d)/

/** Whether the calendar has it, within this century. */
export const isDay = (day: number, month: number, year: number) =>
  year >= 2000 && year < 2100 && month >= 1 && month <= 12 && day >= 1 && day <= new Date(year, month, 0).getDate()

const timePattern =
  /(?<![a-z\d.,:/-])([01]?\d|2[0-3]) ?[:h] ?([0-5]\d)(?::[0-5]\d)?(?! ?[-–a] ?\d|\d)(?:(?: (?=[ap]\.? ?m(?![a-z])))?([ap])(?:\.? ?m)?(?![a-z]))?/g

/** A column of figures, as that of "AMOUNT DUE  48.15", makes no table. */
const isTableHead = (row: Row) =>
  amountsIn(row).length === 0 && !columnsOf(row).some(({ text }) => /^[^a-z\d]*\d/.test(text))

/**
 * What names a date: the words before it in its column, else those above it, else those of the column before. Words that
 * have a value behind them already name nothing else.
 */
function labelOf(row: Row, above: Row | undefined, from: number, start: number, words: Vocabulary): string {
  const [own = '', ...before] = behindAmounts(row.plain.slice(from, start)).split('  ').reverse()
  const columns = columnsOf(row)
  const column = columns.findLast((one) => one.start <= start)
  const headings = (above && isTableHead(above) ? columnsOf(above) : [])
    .filter((heading) => {
      const below = columns.filter((one) => isInLine(one, heading))
      return !/\d|: *[a-z]/.test(heading.text) && below.length === 1 && below[0] === column
    })
    .map(({ text }) => text)
  const labels = [own, ...headings, before.find((text) => /[a-z]/.test(text)) ?? '']
  return labels.find((label) => [words.date, words.due].some((list) => patternOf(list).test(label))) ?? ''
}

/**
 * Days as "DD/MM/YYYY", the most likely first, and the row of each. The day until when it has to be paid comes last, and
 * is none while it lies ahead.
 */
export function findDates(rows: Row[], words: Vocabulary): { date: string; row: Row }[] {
  const found = rows.flatMap((row, index) => {
    const dates = [...datesIn(row, words)].sort((one, other) => one.start - other.start)
    return dates.map((date, place) => {
      const label = labelOf(row, rows[index - 1], dates[place - 1]?.end ?? 0, date.start, words)
      const score =
        (says(row, words.date) || patternOf(words.date).test(label) ? 3 : 0) +
        (row.plain.match(timePattern) ? 2 : 0) -
        (says(row, words.noDate) ? 4 : 0)
      const isDue = patternOf(words.due).test(label) && !patternOf(words.issued).test(label)
      return { ...date, row, score, isDue }
    })
  })
  const open = found.filter(({ isOpen }) => isOpen)
  const isMonthFirst =
    open.every(({ parts }) => parts[0] <= 12) &&
    (open.some(({ parts }) => parts[1] > 12) || rows.some(({ text }) => americanAddress.test(text)))
  const now = new Date()
  return found
    .map(({ parts: [one, two, year], isOpen, ...rest }) => {
      const [day, month] = isMonthFirst && isOpen ? [two, one] : [one, two]
      return { ...rest, day, month, year, isAhead: new Date(year, month - 1, day) > now }
    })
    .filter(({ day, month, year, isDue, isAhead }) => isDay(day, month, year) && !(isDue && isAhead))
    .sort(
      (one, other) =>
        Number(one.isDue) - Number(other.isDue) ||
        Number(one.isAhead) - Number(other.isAhead) ||
        other.score - one.score,
    )
    .map(({ day, month, year, row }) => ({ date: [padded(day), padded(month), year].join('/'), row }))
}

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
