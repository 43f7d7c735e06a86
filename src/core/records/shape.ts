/** Brings a value that the service has sent into its kind. What can't be brought there stays as it is. */
type Reader = (value: unknown) => unknown

/**
 * What the fields of a record are, where the service may write something else: null for what was never set, a number as
 * text. Answers are read by it as they come in (`core/requests/answer_shapes.ts`), so that nobody who uses them has to ask.
 */
export type Shape<T> = { readonly [Field in keyof T]?: Reader }

type Fields = Record<string, unknown>
const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null

export const number: Reader = (value) =>
  typeof value === 'string' && value.trim() !== '' && !Number.isNaN(Number(value)) ? Number(value) : value

/** For what is always there, and may be empty. */
export const word: Reader = (value) => value ?? ''

/** For ids that are text, also where they hold digits alone. */
export const text: Reader = (value) => (typeof value === 'number' ? String(value) : value)

/** "YYYY-MM-DD HH:mm:ss", by which lists are sorted; day and time stay what they are. */
export const moment: Reader = (value) => {
  const [, day, time = '00:00:00'] = /^(\d{4}-\d\d-\d\d)(?:T(\d\d:\d\d:\d\d).*)?$/.exec(String(value)) ?? []
  return day ? `${day} ${time}` : value
}

/** The record itself, with its fields in their kinds. */
export function inShape<T>(given: T, shape: Shape<T>): T {
  if (!isRecord(given)) return given
  for (const field in shape) {
    const value = given[field]
    const read = shape[field]!(value)
    if (read !== value) (given as Fields)[field] = read
  }
  return given
}

export const record =
  <T>(shape: Shape<T>): Reader =>
  (value) =>
    inShape(value as T, shape)

/** Records by their names, which the service also writes as an empty list when there are none. */
export const recordsByName =
  <T>(shape: Shape<T>): Reader =>
  (value) => {
    const records = isRecord(value) && !Array.isArray(value) ? value : {}
    for (const name in records) records[name] = inShape(records[name] ?? {}, shape as Shape<unknown>)
    return records
  }

/** The service can also write a list as a record with numbers for names. */
const itemsOf = (value: unknown): unknown[] =>
  (isRecord(value) ? Object.values(value) : []).filter((item) => item !== null)

/** Where records are told by their `_id`, which most have as `id` too, one without any can't be opened. */
const isTold = <T>(shape: Shape<T>, item: Fields): boolean => {
  if ('_id' in shape) item._id ??= item.id
  return !('_id' in shape) || item._id != null
}

/** Without one it is empty. */
export const list =
  <T>(shape: Shape<T>) =>
  (value: unknown): unknown[] =>
    itemsOf(value)
      .filter((item) => isTold(shape, item as Fields))
      .map(record(shape))

/** A missing one stays missing: it was not asked for, or means all there are. */
export const listIfAny =
  <T>(shape: Shape<T> = {}): Reader =>
  (value) =>
    value === undefined ? value : list(shape)(value)

export const ids: Reader = (value) => (value === undefined ? value : itemsOf(value).map(number))
