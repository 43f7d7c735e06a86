import type { Call } from './call.ts'

// biome-ignore lint/suspicious/noExplicitAny: rows of every kind
type Row = any

/** A list as the query asks for it: sorted, and whole unless one page is asked for. */
export function listed<T>({ query }: Pick<Call, 'query'>, rows: T[], show: (row: T) => unknown = (row) => row) {
  const { sort, order, page = '1' } = query
  const sorted = sort
    ? rows.toSorted((a: Row, b: Row) => compare(a[sort], b[sort]) * (/desc/i.test(order) ? -1 : 1))
    : rows
  if (query.page === undefined) return { status: 'ok', data: sorted.map(show) }
  const size = Number(query.per_page ?? query.limit ?? 20)
  const first = (Number(page) - 1) * size
  return {
    status: 'ok',
    data: sorted.slice(first, first + size).map(show),
    meta: {
      current_page: Number(page),
      last_page: Math.max(1, Math.ceil(rows.length / size)),
      per_page: size,
      total: rows.length,
    },
  }
}

function compare(a: unknown, b: unknown): number {
  if (typeof a === 'number' && typeof b === 'number') return a - b
  return String(a ?? '').localeCompare(String(b ?? ''), 'es')
}
