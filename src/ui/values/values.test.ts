import { beforeAll, expect, test, vi } from 'vitest'
import { settingsRepository } from '../../core/settings'
import { saveJSONInLocalStorage } from '../../core/storage'
import { getCreditCardLabel } from './card_label'
import { forceUserToSelectDate } from './expense_dates'
import { getMonthByNumber } from './months'
import { exchangeBases } from './taxes'
import { getEmojiFromIso2CharactersCode, removeAccents } from './texts'

beforeAll(() => {
  saveJSONInLocalStorage([{ key: 'lang-credit-card-inactive', value: 'inactiva' }], 'dictionary')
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

test('a base in whole yen, which misses the amount by less than one, is exchanged with it', () => {
  const exchange = (currency: string) => exchangeBases([{ p: 10, b: 12609 }], 13870, 27740, currency)
  expect([exchange('JPY'), exchange('EUR')]).toEqual([[{ p: 10, b: 25218 }], [{ p: 10, b: 12609 }]])
})
