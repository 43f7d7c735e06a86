import { get, has, set, setWith, unset } from 'lodash-es'
import { settingsRepository } from '../../core/settings'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../../core/storage'

/** Choices that this phone remembers beyond the session, by dotted paths. */
type Preferences = Record<string, unknown>

const entry = 'local_preferences'
const read = () => getJSONFromLocalStorage<Preferences>(entry, {})

function save(preferences: Preferences): Preferences {
  saveJSONInLocalStorage(preferences, entry)
  return preferences
}

export function getLocalPreference<T = unknown>(path: string, defaultValue?: T): T {
  return get(read(), path, defaultValue) as T
}

/** With `Object` as customizer, numbers in the path are names in a record, not places in a list. */
export function setLocalPreference(path: string, value: unknown, customizer?: () => unknown): Preferences {
  const preferences = read()
  return save(customizer ? setWith(preferences, path, value, customizer) : set(preferences, path, value))
}

export function unsetLocalPreference(path: string): Preferences {
  const preferences = read()
  unset(preferences, path)
  return save(preferences)
}

/** A form field whose last value the next new record starts with. */
interface RememberedField {
  field: string
  /** The kinds of record that share the value. */
  entities?: number[]
  /** An emptied field makes the phone forget the value. */
  use_empty_values?: boolean
}

const rememberedFields = () => settingsRepository.getSettings<RememberedField[]>('preselect_last_values', [])

const pathOf = (userId: unknown, entityId: unknown, field: string) =>
  `${userId}.entity_saved_values.${entityId}.${field}`

/** Keeps the values that the company wants remembered, when a record has been saved for the first time. */
export function saveEntityDataInPreferencesIfNeeded(payload: Record<string, unknown>, entityId: number | string): void {
  if (typeof payload.custom_fields === 'string') payload.custom_fields = JSON.parse(payload.custom_fields)
  if (!payload.user_id) return

  for (const { field, entities, use_empty_values } of rememberedFields()) {
    if (!field || !entities?.includes(Number(entityId)) || !has(payload, field)) continue
    const value = get(payload, field)
    const isEmpty = value === undefined || value === null || value === ''
    if (isEmpty && !use_empty_values) continue
    for (const entity of entities) setLocalPreference(pathOf(payload.user_id, entity, field), value ?? '', Object)
  }
}

/** The remembered values for a new record. */
export function getEntityDataPreferencesForUser(entityId: number | string, userId: number | string): Preferences {
  const values: Preferences = {}
  for (const { field, entities } of rememberedFields()) {
    if (entities && !entities.includes(Number(entityId))) continue
    const value = getLocalPreference(pathOf(userId, entityId, field))
    if (value) set(values, field, value)
  }
  return values
}
