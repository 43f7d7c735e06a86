import type { HelperOptions } from 'handlebars/runtime'
import { find, findIndex, get, isEmpty, isObject, map, unionBy } from 'lodash-es'
import type { BlockHelpers, Helpers } from '../templates'

interface Option {
  label?: string
  name?: string
  value?: unknown
}

interface CustomField {
  key: string
}

export const listHelpers: Helpers = {
  getByPath(record: unknown, path: string, fallback?: unknown) {
    const value = get(record, path, fallback)
    return isObject(value) ? JSON.stringify(value) : value
  },
  getValueByIndex: (list: unknown, index: number | string) => get(list, index),
  findById: (list: object[] | undefined, id: unknown) => find(list, ['id', id]) ?? null,
  indexOf: (value: object, list: object[] | undefined, member: string) => findIndex(list, [member, get(value, member)]),
  slice: (list: unknown[] | undefined, start: number) => (isEmpty(list) ? list : list?.slice(start)),
  joinArray: (list: object[] | undefined, separator: string, member: string) => map(list, member).join(separator),
  getObjectPropertyValue: (record: object | null | undefined, member: string) =>
    record == null ? '' : get(record, member),
  getObjectPropertyValueArray: (list: object[] | undefined, member: string) => map(list, member),

  /** What an option of a list is called and found by. */
  getSearchableValue: ({ label, name, value }: Option, fieldKey: string) =>
    fieldKey === 'usual_route_id' ? `${label} ${value}` : label || name,

  /** A category's own definition of a field stands before that of the expense type. */
  mergeEntityAndCategoryCustomFields: (ofType: CustomField[] | undefined, ofCategory: CustomField[] | undefined) =>
    unionBy(ofCategory, ofType, 'key'),
}

export const listBlocks: BlockHelpers = {
  firstArrayElement: (list: unknown[] | null | undefined, call: HelperOptions) => call.fn(list?.[0]),
  lastArrayElement: (list: unknown[] | null | undefined, call: HelperOptions) => call.fn(list?.at(-1)),
}
