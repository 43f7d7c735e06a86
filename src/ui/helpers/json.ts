import type { HelperDelegate } from 'handlebars/runtime'
import { has, isObject } from 'lodash-es'
import { escapeMarkup, safeMarkup } from '../templates'

/** Without a fallback in the template, its place holds the call record. */
const json = (value: unknown, fallback: unknown): string => {
  if (isObject(value)) return JSON.stringify(value)
  return typeof fallback === 'string' ? fallback : ''
}

function length(value: unknown): number | undefined {
  if (Array.isArray(value)) return value.length
  try {
    return JSON.parse(String(value)).length
  } catch {
    return 0
  }
}

/** Records travel in the attributes of the markup as JSON. */
export const jsonHelpers: Record<string, HelperDelegate> = {
  /** Markup gives its text. */
  jsonToString(value: unknown) {
    if (!value) return undefined
    return has(value, 'string') ? (value as { string: string }).string : JSON.stringify(value)
  },
  stringify: json,
  stringifyJSON: (value: unknown, fallback: unknown) => safeMarkup(escapeMarkup(json(value, fallback))),
  /** Of a list, or of one written as JSON. */
  arrayLength: length,
}
