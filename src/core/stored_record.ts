import { getJSONFromLocalStorage, keyValues } from './storage'

const parsed = new Map<string, { text: string | null; value: unknown }>()

/**
 * An entry that is read for every row of a list: parsed anew only when another text is stored. Readers share the
 * record and leave it as it is.
 */
export function storedRecord<T>(key: string, byDefault: T): T {
  const text = keyValues.getItem(key)
  const known = parsed.get(key)
  if (known?.text === text) return known.value as T
  const value = getJSONFromLocalStorage<T>(key, byDefault)
  parsed.set(key, { text, value })
  return value
}
