import { isEqual, isObject } from 'lodash-es'

type Comparison = (field: unknown, rule: unknown) => boolean

const isSame: Comparison = (field, rule) => (isObject(field) || isObject(rule) ? isEqual(field, rule) : field === rule)

/** Lists and records are compared by their text; what is left, JavaScript orders as the rules mean it. */
const ordered =
  (test: (field: string, rule: string) => boolean): Comparison =>
  (field, rule) =>
    test(comparable(field), comparable(rule))
const comparable = (value: unknown) => (isObject(value) ? textForm(value) : value) as string

function textForm(value: unknown): string {
  if (Array.isArray(value)) return value.map((item) => (item == null ? '' : textForm(item))).join(',')
  return isObject(value) ? '[object Object]' : String(value)
}

function holds(container: unknown, item: unknown): boolean {
  if (typeof container === 'string') return container.includes(textForm(item))
  return isObject(container) && Object.values(container).includes(item)
}

/** The expression of a rule such as "/^b-\d+$/i"; nothing when it is none. */
function expression(rule: unknown): RegExp | undefined {
  const [, pattern, flags] = textForm(rule).match(/^\/(.+)\/([gimsuy]*)$/) ?? []
  try {
    return pattern ? new RegExp(pattern, flags) : undefined
  } catch {
    return undefined
  }
}

const comparisons = new Map<unknown, Comparison>([
  ['=', isSame],
  ['==', isSame],
  ['===', isSame],
  ['!=', (field, rule) => !isSame(field, rule)],
  ['!==', (field, rule) => !isSame(field, rule)],
  ['>', ordered((field, rule) => field > rule)],
  ['<', ordered((field, rule) => field < rule)],
  ['>=', ordered((field, rule) => field >= rule)],
  ['<=', ordered((field, rule) => field <= rule)],
  ['contains', holds],
  ['not_contains', (field, rule) => !holds(field, rule)],
  ['in', (field, rule) => holds(rule, field)],
  ['not_in', (field, rule) => !holds(rule, field)],
  // A rule without a valid expression fails both ways.
  ['regex', (field, rule) => expression(rule)?.test(textForm(field)) ?? false],
  ['not_regex', (field, rule) => expression(rule)?.test(textForm(field)) === false],
])

const hasValue: Comparison = (field) => field != null && field !== ''

/** Compares a field with the value of a company's rule; an unknown operator asks whether the field has a value. */
export function compareFieldValue(field: unknown, operator: unknown, rule?: unknown): boolean {
  return (comparisons.get(operator) ?? hasValue)(field, rule)
}
