import { get, has } from 'lodash-es'

/** What a computed value can name. The callers fill in what they know; each pair stands in for one another. */
interface FieldContext {
  user?: unknown
  current_user?: unknown
  company?: unknown
  current_company?: unknown
  /** The record being checked. */
  element?: unknown
  /** The report of that record. */
  sheet?: unknown
}

/** Values in a company's configuration that begin with "$" name something that only the phone knows. */
export const isAComputedFieldValue = (value: unknown): value is string =>
  typeof value === 'string' && value.startsWith('$')

/** The value that an expression such as "$user.companies[0].name" names, as it is stored. */
export function computeField(expression: unknown, context: FieldContext | null | undefined, byDefault?: unknown) {
  if (!isAComputedFieldValue(expression)) return byDefault
  const { user, current_user, company, current_company, element, sheet } = context ?? {}
  const roots = {
    user: firstPresent(user, current_user),
    current_user: firstPresent(current_user, user),
    company: firstPresent(company, current_company),
    current_company: firstPresent(current_company, company),
    element: firstPresent(element),
    sheet: firstPresent(sheet),
  }
  const path = expression.slice(1)
  return has(roots, path) ? get(roots, path, byDefault) : byDefault
}

/** Null is a value here: it says that there is no such record. */
const firstPresent = (...values: unknown[]): unknown => values.find((value) => value !== undefined) ?? null
