import { amountsIn } from './amounts'
import { findDates, findTimes } from './dates'
import { findNumbers } from './document_number'
import type { Row } from './rows'
import { isTotal } from './total'
import { vocabulary } from './vocabulary'

/** How a merchant's receipts are to be read: what their lines say before a value, or the value itself. */
export type Template = Record<string, { label?: string; value?: string }>

const amountOf = (row: Row): number => amountsIn(row).at(-1) ?? 0
const sumOf = (rows: Row[]): number => rows.reduce((sum, row) => sum + amountOf(row), 0)

/** Whether a total is part of a larger amount, with the lines between them or with the other totals: food and drinks. */
function isPart(row: Row, rows: Row[]): boolean {
  const totals = rows.filter((one) => one !== row && isTotal(one, vocabulary))
  return rows.some((whole) => {
    const others = totals.filter((one) => amountOf(one) < amountOf(whole))
    const between = rows.slice(rows.indexOf(row) + 1, rows.indexOf(whole))
    const rest = amountOf(whole) - amountOf(row)
    return rest > 0 && [others, between].some((lines) => sumOf(lines) === rest)
  })
}

/** What a single line of a receipt holds of a field. */
const readers: Record<string, (row: Row, rows: Row[]) => string | undefined> = {
  // Who enters their share of a bill says nothing of the next one.
  amount: (row, rows) =>
    isTotal(row, vocabulary) && amountOf(row) && !isPart(row, rows) ? String(amountOf(row) / 100) : undefined,
  date: (row) => findDates([row], vocabulary)[0]?.date,
  hour: (row) => findTimes([row], vocabulary)[0],
  ticket_num: (row) =>
    findNumbers([row], vocabulary)[0] ?? row.text.split(/[\s:]+/).findLast((word) => /\d/.test(word)),
}

const labelOf = ({ plain }: Row): string => (plain.match(/[a-z]{2,}/g) ?? []).join(' ')

/** What a correction says of the next receipts; nothing when the value isn't printed under a word of its own. */
export function learn(field: string, value: string, rows: Row[]): Template {
  if (field === 'business_name') return { [field]: { value } }
  const wanted = field === 'amount' ? String(Number(value)) : value
  const row = rows.find((one) => readers[field]?.(one, rows) === wanted)
  const label = row && labelOf(row)
  return label ? { [field]: { label } } : {}
}

/** The fields that a template finds on a receipt. */
export function applied(template: Template, rows: Row[]): Record<string, string> {
  const found = ['business_name', ...Object.keys(readers)].map((field) => {
    const { label, value } = template[field] ?? {}
    const row = label && rows.find((one) => labelOf(one) === label)
    return [field, value ?? (row && readers[field]?.(row, rows))]
  })
  return Object.fromEntries(found.filter(([, value]) => value))
}
