import { find, isEmpty } from 'lodash-es'

export const isFalsy = (value: unknown): boolean => !value

/** Numbers and booleans hold no entries, so they count as empty. */
export const isFalsyOrEmpty = (value: unknown): boolean => !value || isEmpty(value)

/** True for every number and boolean too, since they hold no entries. */
export const isNilOrEmpty = (value: unknown): boolean => isEmpty(value)

/** A copy through JSON: functions and absent values go, dates become texts. */
export const getObjectCopy = <T>(record: T): T => JSON.parse(JSON.stringify(record))

/** The first element whose field is the value; a record as value matches a field that holds at least its members. */
export function findBy<T extends object, D = null>(
  list: T[] | null | undefined,
  field: string,
  value: unknown,
  byDefault?: D,
): T | D | null {
  return find(list, [field, value]) ?? (byDefault || null)
}
