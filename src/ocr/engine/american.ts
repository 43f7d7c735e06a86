import { announced } from './identities'
import type { Row } from './rows'

const states =
  '(?:AL|AK|AZ|AR|CA|CO|CT|DE|FL|GA|HI|ID|IL|IN|IA|KS|KY|LA|ME|MD|MA|MI|MN|MS|MO|MT|NE|NV|NH|NJ|NM|NY|NC|ND|OH|OK|OR|PA|RI|SC|SD|TN|TX|UT|VT|VA|WA|WV|WI|WY|DC|PR)'
/** An address ends so. "CP 28013" and "FS 48120" are none. */
const americanAddress = new RegExp(String.raw`(?<![A-Z])${states},? \d{5}(?:-\d{4})?(?!-?\d)`)

/** Of these one is found in many countries: "Portland, OR", "$12.50", "9:15 PM", "(312) 555-0142". */
const americanHabits = [
  new RegExp(`, ${states}(?= {2}|$)`),
  /(?<!\p{L})\$ ?\d[\d,]*\.\d\d(?!\d)/u,
  /\d:\d\d ?[ap]m?(?![a-z.])/i,
  /(?<!\d)(?:\(\d{3}\) ?|\d{3}[-.])\d{3}-\d{4}(?!\d)/,
]

/** In the United States a date begins with its month. */
export function isAmerican(rows: Row[]): boolean {
  const has = (pattern: RegExp) => rows.some(({ text }) => pattern.test(text))
  // Value added tax and Spanish are of other countries with dollars.
  const isElsewhere = rows.some(
    ({ plain }) => announced.test(plain) || /(?<![a-z])(?:del?|por|su)(?![a-z])/.test(plain),
  )
  return has(americanAddress) || (americanHabits.filter(has).length > 1 && !isElsewhere)
}
