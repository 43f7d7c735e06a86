import { beforeEach, expect, test } from 'vitest'
import { keyValues, saveJSONInLocalStorage } from '../../core/storage'
import { getEntityDataPreferencesForUser, saveEntityDataInPreferencesIfNeeded } from './preferences'

const remembered = [{ field: 'custom_fields.project', entities: [0, 1], use_empty_values: true }]

beforeEach(() => {
  saveJSONInLocalStorage({}, 'local_preferences')
  saveJSONInLocalStorage(
    { id: 7, settings: { settings: { app: { preselect_last_values: remembered } } } },
    'current_user',
  )
})

test('the next record of every kind that shares a field starts with its last value', () => {
  saveEntityDataInPreferencesIfNeeded({ user_id: 7, custom_fields: '{"project":"North"}' }, 0)

  expect(getEntityDataPreferencesForUser('1', 7)).toEqual({ custom_fields: { project: 'North' } })
  expect(getEntityDataPreferencesForUser(2, 7)).toEqual({})
  expect(getEntityDataPreferencesForUser(0, 8)).toEqual({})
  // Ids are names, not places in a list.
  expect(keyValues.getItem('local_preferences')).toContain('"entity_saved_values":{"0":')
})

test('an emptied field is forgotten', () => {
  saveEntityDataInPreferencesIfNeeded({ user_id: 7, custom_fields: { project: 'North' } }, 0)
  saveEntityDataInPreferencesIfNeeded({ user_id: 7, custom_fields: { project: null } }, 1)

  expect(getEntityDataPreferencesForUser(0, 7)).toEqual({})
})
