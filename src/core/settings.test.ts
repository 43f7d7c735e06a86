import { beforeEach, expect, test } from 'vitest'
import { features } from './features'
import { settingsRepository } from './settings'
import { keyValues, saveJSONInLocalStorage } from './storage'

const company = (id: number, app: object, global: object, featureIds: number[] = []) => ({
  id,
  pivot: { app_access: 1 },
  settings: { settings: { app, global } },
  license: { features: featureIds.map((feature) => ({ id: feature })) },
})

beforeEach(() => keyValues.removeItem('current_user'))

test.each([
  ['the user goes before the company', { app: { key: 1 } }, { key: 2 }, { key: 3 }, 1],
  ['the app group goes before the global one', { global: { key: 1 } }, { key: 2 }, {}, 2],
  ["a null hides the company's value of the same kind", { app: { key: null } }, { key: 10 }, { key: 20 }, 20],
  ['false is a value', {}, { key: false }, { key: true }, false],
  ['an empty list is a value', { app: { key: [] } }, { key: [1] }, {}, []],
  ['nothing found gives the default', { global: { key: null } }, {}, { key: 5 }, 'default'],
  ['a user without settings has those of the company', undefined, { key: 2 }, {}, 2],
])('settings: %s', (_, own, app, global, expected) => {
  const companies = [company(1, { key: 'of another company' }, {}), company(2, app, global)]
  saveJSONInLocalStorage({ active_company: 2, companies, settings: own && { settings: own } }, 'current_user')
  expect(settingsRepository.getSettings('key', 'default')).toEqual(expected)
})

test('expense filters become a list in their own order', () => {
  const expense_filters = { type: 1, reportStatus: [3, 4] }
  saveJSONInLocalStorage({ settings: { settings: { app: { expense_filters } } } }, 'current_user')
  expect(settingsRepository.getSettings('expense_filters')).toEqual([
    { name: 'type', value: 1 },
    { name: 'reportStatus', statusIds: [3, 4] },
  ])
})

test('features come from the first company unless one is named', () => {
  expect(features.hasFeature(23)).toBe(false)
  const companies = [company(1, {}, {}, [10]), company(2, {}, {}, [23])]
  saveJSONInLocalStorage({ companies }, 'current_user')
  expect([features.hasFeature(10), features.hasFeature(23)]).toEqual([true, false])
  expect([features.hasFeature(23, 2), features.hasFeature(10, 9)]).toEqual([true, false])
  saveJSONInLocalStorage({ companies: { 0: 'not a list' } }, 'current_user')
  expect(features.hasFeature(10, 1)).toBe(false)
})
