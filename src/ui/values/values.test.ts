import { map } from 'lodash-es'
import { beforeAll, expect, test, vi } from 'vitest'
import { globalConfig } from '../../core/config/global'
import { settingsRepository } from '../../core/settings'
import { saveJSONInLocalStorage } from '../../core/storage'
import { getTicketAmount } from './amounts'
import { getCreditCardLabel } from './card_label'
import { forceUserToSelectDate } from './expense_dates'
import { getDayMonth, getMonthByNumber } from './months'
import { findBy, isFalsyOrEmpty, isNilOrEmpty } from './records'
import { getTemplateDataFormFilters } from './search_filters'
import { getEmojiFromIso2CharactersCode, removeAccents } from './texts'

beforeAll(() => {
  const texts = { 'lang-may-short': 'may', 'lang-credit-card-inactive': 'inactiva' }
  saveJSONInLocalStorage(
    map(texts, (value, key) => ({ key, value })),
    'dictionary',
  )
})

test('an amount ends in its unit', () => {
  expect(getTicketAmount('12,5', 'auto', 1, 'USD')).toBe('12,50 USD')
  expect(getTicketAmount(3, 0, 0)).toBe('3 €')
  expect(getTicketAmount(10, 1, globalConfig.entities.KM_ID, 'USD')).toBe('10,0 km')
})

test.each([
  ['09', 'september'],
  [12, 'december'],
  ['010', ''],
  [0, ''],
  [13, ''],
])('month %j is "%s"', (month, expected) => {
  expect(getMonthByNumber(month)).toBe(expected)
})

test('a day is named by its number and the short month', () => {
  expect(getDayMonth('2024-05-05 10:00:00')).toBe('5 may')
})

test('names are compared without accents', () => {
  expect(removeAccents('ÑÚ Œuvre Straße')).toBe('nu oeuvre straße')
})

test('a country has its flag', () => {
  expect(getEmojiFromIso2CharactersCode('fr')).toBe('🇫🇷')
  expect(getEmojiFromIso2CharactersCode('')).toBeUndefined()
})

test.each([
  [undefined, '-'],
  [{ name: 'A & B', card_num: '123456', active: null }, 'A &amp; B / •••• 3456'],
  [{ name: 'A', card_num: '123456', active: '0' }, 'A / •••• 3456 (inactiva)'],
])('card %j', (card, expected) => {
  expect(String(getCreditCardLabel(card)).replace(/<[^>]*>/g, '')).toBe(expected)
})

test('what counts as empty', () => {
  expect([null, '', [], {}, 0, 5].every(isNilOrEmpty)).toBe(true)
  expect(['0', [0], { a: 1 }].some(isFalsyOrEmpty)).toBe(false)
})

test('nothing found is null, or the default', () => {
  expect(findBy([{ id: 3 }], 'id', '3', false)).toBeNull()
  expect(findBy([{ id: 3 }], 'id', 4, 'none')).toBe('none')
})

test('the search panel shows the filters in force', () => {
  const filters = [
    { name: 'type', value: [0, 2] },
    { name: 'category', value: [9, 7, 1] },
    { name: 'reportStatus', value: [], statusIds: [5] },
    { name: 'noReport', value: 0 },
    { name: 'date', value: { from: null } },
  ]
  expect(getTemplateDataFormFilters([{ id: 1 }, { id: 9 }], [{ id: 6 }], filters)).toEqual({
    type_id_0: true,
    type_id_2: true,
    category_filter: [9, 1],
    reportStatus_filter: [],
    date_from: null,
  })
})

test.each([
  [undefined, 1, '', false],
  [{}, 1, '', true],
  [{ always: true, entities: [] }, 1, '', true],
  [{ entities: [0, 1], no_ocr: true }, 2, 'a.jpg', false],
  [{ entities: [0, 1], no_ocr: true }, 1, '', false],
  [{ entities: [0, 1], no_ocr: true }, 1, 'a.jpg', true],
])(
  'with the setting %j, an expense of type %i with the photo "%s" starts without a date: %s',
  (given, type_id, local_path, expected) => {
    vi.spyOn(settingsRepository, 'getSettings').mockReturnValueOnce(given)
    expect(forceUserToSelectDate({ ticket: { type_id, local_path } })).toBe(expected)
  },
)
