/** How the viewer shows, sorts and searches the records of a list. */

// biome-ignore lint/suspicious/noExplicitAny: lists of every kind are shown
export type AnyRecord = Record<string, any>

const PREFERRED_COLS = ['_id', 'name', 'concept', 'amount', 'date', 'status', 'status_id', 'cif', 'category_id']
/** Beside the preferred ones, further fields are columns only up to this number. */
const usualColumns = 6
const sortedBy = ['date', '_id', 'id']

const isMissing = (value: unknown) => value === null || value === undefined
const isObject = (value: unknown) => typeof value === 'object' && value !== null

export function pickColumns([first]: unknown[]): string[] {
  if (!isObject(first)) return []
  const fields = Object.keys(first as object)
  const preferred = PREFERRED_COLS.filter((name) => fields.includes(name))
  const others = fields.filter((name) => !preferred.includes(name))
  return [...preferred, ...others.slice(0, Math.max(0, usualColumns - preferred.length))]
}

export const defaultSortCol = (columns: string[]): string | undefined => sortedBy.find((name) => columns.includes(name))

const collator = new Intl.Collator(undefined, { numeric: true })

/** A sorted copy; records without the field come last, whichever the direction. */
export function sortItems(items: AnyRecord[], column: string, ascending: boolean): AnyRecord[] {
  return items.toSorted((one, other) => {
    const [a, b] = [one?.[column], other?.[column]]
    if (isMissing(a) || isMissing(b)) return Number(isMissing(a)) - Number(isMissing(b))
    const order = typeof a === 'number' && typeof b === 'number' ? a - b : collator.compare(textOf(a), textOf(b))
    return ascending ? order : -order
  })
}

/** The records with a field that holds the query's characters one after the other. */
export const filterItems = (items: AnyRecord[], query: string): AnyRecord[] =>
  query ? items.filter((item) => Object.values(item ?? {}).some((value) => fuzzyMatch(searched(value), query))) : items

const searched = (value: unknown): string => {
  if (Array.isArray(value)) return value.filter((element) => !isObject(element)).join()
  return isMissing(value) || isObject(value) ? '' : String(value)
}

export function fuzzyMatch(text: string, query: string): boolean {
  const searchedIn = text.toLowerCase()
  let position = 0
  for (const character of query.toLowerCase()) {
    position = searchedIn.indexOf(character, position) + character.length
    if (position < character.length) return false
  }
  return true
}

const textOf = (value: unknown): string => (isObject(value) ? JSON.stringify(value) : String(value))

export const cellOf = (value: unknown): string => (isMissing(value) ? '' : truncate(textOf(value), 40))

const truncate = (text: string, length: number) => (text.length > length ? `${text.slice(0, length)}…` : text)

/** The fields of a record, each whole. */
export const renderRowDetail = (item: AnyRecord) =>
  Object.entries(item ?? {}).map(([name, value]) => ({
    name,
    isMissing: isMissing(value),
    json: isObject(value) ? JSON.stringify(value, null, 2) : undefined,
    text: String(value),
  }))

export function formatBytes(bytes?: number): string {
  if (bytes === undefined) return '—'
  if (bytes < 1024) return `${bytes} B`
  return bytes < 1024 ** 2 ? `${(bytes / 1024).toFixed(1)} KB` : `${(bytes / 1024 ** 2).toFixed(1)} MB`
}
