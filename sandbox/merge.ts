/**
 * Lays `over` upon a record: records merge field by field, lists of records by their ids, new ones at
 * the end. Anything else replaces what was there, an empty list too.
 */
export function merged<T>(record: T, over: unknown): T {
  if (Array.isArray(record) && Array.isArray(over)) return mergedLists(record, over) as T
  if (!isRecord(record) || !isRecord(over)) return over as T
  const result: Record<string, unknown> = { ...record }
  for (const [key, value] of Object.entries(over)) result[key] = merged(result[key], value)
  return result as T
}

function mergedLists(list: unknown[], over: unknown[]): unknown[] {
  if (over.length === 0 || !over.every((one) => isRecord(one) && keyOf(one) !== undefined)) return over
  const result = [...list]
  for (const one of over) {
    const index = result.findIndex((other) => isRecord(other) && keyOf(other) === keyOf(one as object))
    if (index < 0) result.push(one)
    else result[index] = merged(result[index], one)
  }
  return result
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const keyOf = (record: { _id?: unknown; id?: unknown }) => record._id ?? record.id
