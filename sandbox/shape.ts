/** What the fields of a record are; forms send everything as text. Fields not named stay as they came. */
export type Shape = Record<string, 'number' | 'flag' | 'json'>

// biome-ignore lint/suspicious/noExplicitAny: whatever a client sends
type Fields = Record<string, any>

/** Brings what a client sent into the record's own kinds. Empty texts become null. */
export function shaped(fields: Fields, shape: Shape): Fields {
  return Object.fromEntries(Object.entries(fields).map(([key, value]) => [key, convert(value, shape[key])]))
}

function convert(value: unknown, kind: Shape[string] | undefined): unknown {
  if (value === '' || value === 'null' || value === 'undefined') return null
  if (typeof value !== 'string') return value
  if (kind === 'number') return Number.isFinite(Number(value)) ? Number(value) : null
  if (kind === 'flag') return value === 'true' || value === '1'
  return kind === 'json' ? parsed(value) : value
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** Nested values come back from a form as texts; what means the same as before stays what it was. */
export function asBefore(sent: unknown, before: unknown): unknown {
  if (typeof sent !== 'object' || sent === null) return String(before) === sent ? before : sent
  const known = (before ?? {}) as Fields
  if (Array.isArray(sent)) return sent.map((value, index) => asBefore(value, known[index]))
  return Object.fromEntries(Object.entries(sent).map(([key, value]) => [key, asBefore(value, known[key])]))
}
