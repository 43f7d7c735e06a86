import { tickets } from '../config/expenses'

// biome-ignore lint/suspicious/noExplicitAny: lists of every kind are grouped by the fields they have
type Fields = any

const isMileage = (record: Fields): boolean => record.type_id === tickets.types.km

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
