type Fields = Record<string, unknown>

/** Brings a value that the service has sent into its kind. What can't be brought there stays as it is. */
type Reader = (value: unknown, record: Fields) => unknown

/**
 * What the fields of a record are, where the service may write something else: null for what was never set, a number as
 * text. Answers are read by it as they come in (`core/requests/answer_shapes.ts`), so that nobody who uses them has to ask.
 */
export type Shape<T> = { readonly [Field in keyof T]?: Reader }

const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null

export const number = (value: unknown): unknown =>
  typeof value === 'string' && value.trim() !== '' && !Number.isNaN(Number(value)) ? Number(value) : value

/** For a text that is always there, and may be empty. */
export const word = (value: unknown): unknown => value ?? ''

/** "YYYY-MM-DD HH:mm:ss", by which lists are sorted; day and time stay what they are. */
export function moment(value: unknown): unknown {
  const [, day, time = '00:00:00'] = /^(\d{4}-\d\d-\d\d)(?:T(\d\d:\d\d:\d\d).*)?$/.exec(String(value)) ?? []
  return day ? `${day} ${time}` : value
}

/** The text by which a record is told; the service writes it twice. */
export const _id: Reader = (value, { id }) => (value ?? id) && String(value ?? id)

/** The record itself, with its fields in their kinds. */
export function inShape<T>(given: T, shape: Shape<T>): T {
  if (!isRecord(given)) return given
  for (const field in shape) {
    const value = given[field]
    const read = shape[field]!(value, given)
    if (read !== value) (given as Fields)[field] = read
  }
  return given
}

export const record =
  <T>(shape: Shape<T>) =>
  (value: unknown): unknown =>
    inShape(value as T, shape)

/** For a record that is always there, though it may hold nothing. */
export const part =
  <T>(shape: Shape<T>) =>
  (value: unknown): unknown =>
    inShape((isRecord(value) ? value : {}) as T, shape)

/** Records by their names; the service writes an empty list when there are none. */
export const recordsByName =
  <T>(shape: Shape<T>) =>
  (value: unknown): unknown => {
    const records = isRecord(value) && !Array.isArray(value) ? value : {}
    for (const name in records) records[name] = part(shape)(records[name])
    return records
  }

/** The service can also write a list as a record with numbers for names. */
const itemsOf = (value: unknown): unknown[] =>
  (isRecord(value) ? Object.values(value) : []).filter((item) => item !== null)

/** Without a list it is empty. */
export const records =
  <T>(shape: Shape<T>) =>
  (value: unknown): unknown[] =>
    itemsOf(value).map((item) => inShape(item as T, shape))

/** Of these, one that can't be told from others isn't in it: nobody could open it. */
export const list =
  <T>(shape: Shape<T>) =>
  (value: unknown): unknown[] =>
    records(shape)(value).filter((one) => !('_id' in shape) || (one as Fields)._id)

/** A missing one stays missing: it was not asked for, or means all there are. */
export const listIfAny =
  <T>(shape: Shape<T> = {}) =>
  (value: unknown): unknown =>
    value === undefined ? value : list(shape)(value)

export const ids = (value: unknown): unknown => (value === undefined ? value : itemsOf(value).map(number))
