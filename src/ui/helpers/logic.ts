import { isEmpty } from 'lodash-es'
import { type Helpers, hasTemplate } from '../templates'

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

export const logicConditions: Helpers = {
  comparison: compare,
  booleanComparison: compare,
  emptyObject: (value) => isEmpty(value),
  isNeitherNullNorUndefined: (value) => value != null,
  isSelected: (selected, value) => Number(selected) === Number(value),
  hasTemplate,
  hasPerms: (permissions, action) => permissions?.[action],
}
