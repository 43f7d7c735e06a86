import { tickets } from '../config/expenses'

export interface Filter {
  name: string
  // biome-ignore lint/suspicious/noExplicitAny: each filter has its own kind of value
  value?: any
  statusIds?: unknown[]
}

// biome-ignore lint/suspicious/noExplicitAny: lists of every kind are filtered by the fields they have
type Fields = any

type Test = (record: Fields) => boolean

const isMileage: Test = (record) => record.type_id === tickets.types.km
const among = (field: string) => (values: unknown) => (record: Fields) =>
  Array.isArray(values) && values.includes(record[field])
/** As `among`, but a number and its text are the same. */
const amongTexts = (field: string) => (values: unknown) => {
  const texts = new Set(Array.isArray(values) ? values.map(String) : [])
  return (record: Fields) => texts.has(String(record[field]))
}

/** What each filter keeps, by its value. */
const filters: Record<string, (value: Fields) => Test> = {
  type: among('type_id'),
  category(values) {
    const chosen = amongTexts('category_id')(values)
    // Mileage carries category 0 without belonging to it.
    return String(values) === '0' ? (record) => chosen(record) && !isMileage(record) : chosen
  },
  reportStatus(values) {
    const chosen = amongTexts('report_id')(values)
    return (record) => Number(record.report_id) !== 0 && chosen(record)
  },
  status: among('status_id'),
  noReport: () => (record) => !record.report_id,
  date({ from, from_strict, to, to_strict }) {
    // Dates are compared as the texts that they are. A missing one is NaN, with which no comparison is true.
    const begin = (day: unknown) => (day ? String(day).slice(0, 10) : Number.NaN)
    // "~" sorts behind every time of the day.
    const end = (day: unknown) => (day ? `${begin(day)}~` : Number.NaN)
    const [first, last] = [from ? begin(from) : end(from_strict), to ? end(to) : begin(to_strict)]
    return (record) => {
      const moment = record.date || record.mov_date || record.created_at || Number.NaN
      return !(moment < first || moment >= last)
    }
  },
  amount(bounds) {
    const [from, to] = [bounds.from, bounds.to].map(Number.parseFloat)
    return ({ amount }) => !(amount < from! || amount > to!)
  },
  local_id: () => (record) => String(record._id).startsWith('localId_'),
  cif: among('cif'),
  sync: () => (record) => record.unsync !== true,
  unsync: () => (record) => record.unsync === true,
  zel_card_id: among('zel_card_id'),
  ids: among('id'),
}

/** The records that every filter keeps; unknown filters keep all. */
export function filterBy<T>(list: T[], wanted: Filter[]): T[] {
  return wanted.reduce((kept, { name, value }) => {
    const test = filters[name]?.(value ?? {})
    return test ? kept.filter(test) : kept
  }, list)
}

const groupings: Record<string, (record: Fields, dateField: string) => unknown> = {
  year: (record, dateField) => record[dateField]?.slice(0, 4),
  month: (record, dateField) => (record[dateField] || record.created_at)?.slice(0, 7),
  day: (record, dateField) => (record[dateField] || record.created_at)?.slice(0, 10),
  type: (record) => record.type_id,
  category: (record) => (isMileage(record) ? 'kilometres' : record.category_id),
  payment_method: (record) => record.payment_method,
}

/** The records by what they have in common, each group in the order of the list. */
export function groupBy<T>(list: T[], grouping: string, dateField = 'date'): Record<string, T[]> {
  const groups: Record<string, T[]> = {}
  const keyOf = groupings[grouping]
  if (!keyOf) return groups
  if (grouping === 'payment_method') removeUnpaid(list)
  for (const record of list) {
    const key = String(keyOf(record, dateField))
    groups[key] ??= []
    groups[key].push(record)
  }
  return groups
}

/** Nobody pays mileage and allowances at a till: they leave the given list itself, not only its groups. */
function removeUnpaid(list: Fields[]): void {
  const paid = list.filter((record) => !isMileage(record) && record.type_id !== tickets.types.dieta)
  list.length = 0
  for (const record of paid) list.push(record)
}
