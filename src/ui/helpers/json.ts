import { has, isObject } from 'lodash-es'
import type { Helpers } from '../templates'

const json = (value: unknown, fallback = ''): string => (isObject(value) ? JSON.stringify(value) : fallback)

function length(value: unknown): number | undefined {
  if (Array.isArray(value)) return value.length
  try {
    return JSON.parse(String(value)).length
  } catch {
    return 0
  }
}

/** Records travel in the attributes of the markup as JSON. */
export const jsonHelpers: Helpers = {
  /** Markup gives its text. */
  jsonToString(value: unknown) {
    if (!value) return undefined
    return has(value, 'string') ? (value as { string: string }).string : JSON.stringify(value)
  },
  stringify: json,
  /** Of a list, or of one written as JSON. */
  arrayLength: length,
}
