import { invalid, message } from './answers.ts'

/**
 * What the fields of a record are; forms send everything as text. A `decimal` stays text, and so does a `date`.
 * Fields not named stay as they came.
 */
export type Shape = Record<string, 'number' | 'decimal' | 'flag' | 'date' | 'json'>

// biome-ignore lint/suspicious/noExplicitAny: whatever a client sends
type Fields = Record<string, any>

/** What a client says when it has lost a value on the way. */
const lost = ['null', 'undefined', 'NaN', 'Invalid Date', '[object Object]']

/** Brings what a client sent into the record's own kinds; refuses what has another. Empty texts become null. */
export function shaped(fields: Fields, shape: Shape): Fields {
  const entries = Object.entries(fields).map(([key, value]) => [key, convert(value, shape[key])] as const)
  const wrong = entries.flatMap(([key, value]) => (value === undefined ? key : []))
  if (wrong.length > 0) throw invalid(Object.fromEntries(wrong.map((key) => [key, [message.wrong]])))
  return Object.fromEntries(entries)
}

/** Undefined for what can't be such a value. */
function convert(value: unknown, kind: Shape[string] | undefined): unknown {
  if (value === '' || value === null) return null
  if (lost.includes(value as string)) return undefined
  if (kind === 'number') return isNumber(value) ? Number(value) : undefined
  if (kind === 'decimal') return isNumber(value) ? String(value) : undefined
  if (kind === 'date') return isDate(value) ? value : undefined
  if (kind === 'flag') return flags.get(String(value))
  if (kind === 'json') return typeof value === 'string' ? parsed(value) : withNumericIds(value)
  return value
}

const flags = new Map([
  ['true', true],
  ['1', true],
  ['false', false],
  ['0', false],
])

const isNumber = (value: unknown) =>
  typeof value === 'string' ? /^-?\d+(\.\d+)?$/.test(value) : Number.isFinite(value)

export const isEmail = (text: unknown) => /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(String(text))

/** A day that the calendar has, alone or with a time. */
function isDate(value: unknown): boolean {
  if (typeof value !== 'string' || !/^\d{4}-\d\d-\d\d( \d\d:\d\d(:\d\d)?)?$/.test(value)) return false
  const date = new Date(`${value.replace(' ', 'T')}${value.length === 10 ? 'T00:00' : ''}Z`)
  return !Number.isNaN(date.getTime()) && date.toISOString().slice(0, 10) === value.slice(0, 10)
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** In a form also ids are texts, alone or in lists; the records hold numbers. */
function withNumericIds(value: unknown, isId = false): unknown {
  if (typeof value === 'string') return isId && /^\d+$/.test(value) ? Number(value) : value
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map((one) => withNumericIds(one, true))
  return Object.fromEntries(
    Object.entries(value).map(([key, one]) => [key, withNumericIds(one, /^id$|_id$/.test(key))]),
  )
}

/** Nested values come back from a form as texts; what means the same as before stays what it was. */
export function asBefore(sent: unknown, before: unknown): unknown {
  if (typeof sent !== 'object' || sent === null) return String(before ?? '') === sent ? before : sent
  const known = (before ?? {}) as Fields
  if (Array.isArray(sent)) return sent.map((value, index) => asBefore(value, known[index]))
  return Object.fromEntries(Object.entries(sent).map(([key, value]) => [key, asBefore(value, known[key])]))
}
