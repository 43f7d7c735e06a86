import type { HelperDelegate, HelperOptions } from 'handlebars/runtime'
import { has, isEmpty, set } from 'lodash-es'
import { log } from '../../core/logging'
import { type Test, when, whenOrValue } from './blocks'

const operators = new Map<string, Test>([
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

function compare(first: unknown, second: unknown, operator: string): unknown {
  const test = operators.get(operator)
  return test ? test(first, second) : false
}

function includesId(ids: string | unknown[] | null | undefined, id: unknown): boolean {
  const list = typeof ids === 'string' ? ids.split(',') : ids
  // biome-ignore lint/suspicious/noDoubleEquals: ids come as texts and as numbers
  return Boolean(ids) && list!.some((listed) => listed == id)
}

export const logicHelpers: Record<string, HelperDelegate> = {
  comparison: when(compare),
  booleanComparison: compare,
  checkBool: whenOrValue((value) => value),
  emptyObject: when((value) => isEmpty(value)),
  notEmptyObject: when((value) => !isEmpty(value)),
  isNeitherNullNorUndefined: when((value) => value != null),
  hasKey: when((record, key) => has(record, key)),
  inArray: when((list, value) => Array.isArray(list) && list.includes(value)),
  objectIncludesValueId: when(includesId),
  isSelected: when((selected, value) => Number(selected) === Number(value)),
  hasPerms: when((permissions, action) => permissions?.[action]),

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
