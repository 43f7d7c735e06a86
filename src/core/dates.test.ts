import { expect, test } from 'vitest'
import { getGMTDateObj } from './dates'
import { stringReplace } from './string_replace'

test('dates are cut into parts', () => {
  const parts = { year: 2024, month: '03', day: '05', hour: '09', min: '07', sec: '03' }
  expect(getGMTDateObj(new Date('2024-03-05T11:07:03+02:00'))).toEqual(parts)
})

test.each([
  ['%n of %n', { '%n': 3 }, '3 of 3'],
  ['abc', { ab: 'x', a: 'y' }, 'xc'],
  ['abc', { a: 'y', ab: 'x' }, 'ybc'],
  ['a.b axb [c', { 'a.b': 1, '[c': '$&' }, '1 axb $&'],
  ['as it is', undefined, 'as it is'],
])('"%s" with %o gives "%s"', (text, replacements, expected) => {
  expect(stringReplace(text, replacements as Record<string, string> | undefined)).toBe(expected)
})
