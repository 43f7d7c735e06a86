import type { HelperOptions } from 'handlebars/runtime'
import { has, isEmpty, set } from 'lodash-es'
import { log } from '../../core/logging'
import { type BlockHelpers, type Helpers, hasTemplate } from '../templates'

// biome-ignore lint/suspicious/noExplicitAny: templates pass whatever their data holds
const operators = new Map<string, (first: any, second: any) => unknown>([
  // biome-ignore lint/suspicious/noDoubleEquals: ids come as texts and as numbers
  ['==', (first, second) => first == second],
  // biome-ignore lint/suspicious/noDoubleEquals: ids come as texts and as numbers
  ['!=', (first, second) => first != second],
  ['===', (first, second) => first === second],
  ['!==', (first, second) => first !== second],
  ['>', (first, second) => first > second],
  ['>=', (first, second) => first >= second],
  ['<', (first, second) => first < second],
  ['<=', (first, second) => first <= second],
  ['%', (first, second) => first % second === 0],
  ['and', (first, second) => first && second],
  ['or', (first, second) => first || second],
])

const compare = (first: unknown, second: unknown, operator: string): unknown =>
  operators.get(operator)?.(first, second) ?? false

function includesId(ids: string | unknown[] | null | undefined, id: unknown): boolean {
  const list = typeof ids === 'string' ? ids.split(',') : ids
  // biome-ignore lint/suspicious/noDoubleEquals: ids come as texts and as numbers
  return Boolean(ids) && list!.some((listed) => listed == id)
}

export const logicConditions: Helpers = {
  comparison: compare,
  booleanComparison: compare,
  checkBool: (value) => value,
  emptyObject: (value) => isEmpty(value),
  notEmptyObject: (value) => !isEmpty(value),
  isNeitherNullNorUndefined: (value) => value != null,
  hasKey: (record, key) => has(record, key),
  inArray: (list, value) => Array.isArray(list) && list.includes(value),
  objectIncludesValueId: includesId,
  isSelected: (selected, value) => Number(selected) === Number(value),
  hasTemplate,
  hasPerms: (permissions, action) => permissions?.[action],
}

export const logicBlocks: BlockHelpers = {
  /** For the search keys of lists. */
  uppercase(this: unknown, call: HelperOptions) {
    return call.fn(this).toUpperCase()
  },

  /** Keeps a value for the rest of the render; it stays in the data that was rendered. */
  setVariable(path: string, value: unknown, call: HelperOptions) {
    log(`${path} = ${value}`, 'helper.setVariable')
    set(call.data.root, path, value)
  },
}
