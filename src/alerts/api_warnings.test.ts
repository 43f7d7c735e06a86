import { beforeAll, expect, test } from 'vitest'
import { keyValues } from '../core/storage'
import { mapApiWarningsToLocal } from './api_warnings'

beforeAll(() => keyValues.setItem('current_lang', 'fr'))

test.each([
  ['in Spanish, when the language has none', { es: 'Hola', en: 'Hello' }, undefined, 'Hola'],
  ['as it is', '10 % of %total%', undefined, '10 % of %total%'],
  ['with its values', '%a.b%/%none%/%zero%/%sum%', { a: { b: 'x' }, none: null, zero: 0, sum: 36.8 }, 'x//0/36,80'],
  ['without a text', undefined, {}, ''],
])('a warning of the service is shown %s', (_, message, extra_data, text) => {
  expect(mapApiWarningsToLocal([{ id: 1, message, extra_data, blocking: true }])).toEqual([{ blocking: true, text }])
})
