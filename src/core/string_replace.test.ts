import { expect, test } from 'vitest'
import { stringReplace } from './string_replace'

test.each([
  ['%n of %n', { '%n': 3 }, '3 of 3'],
  ['abc', { ab: 'x', a: 'y' }, 'xc'],
  ['abc', { a: 'y', ab: 'x' }, 'ybc'],
  ['a.b axb [c', { 'a.b': 1, '[c': '$&' }, '1 axb $&'],
  ['as it is', undefined, 'as it is'],
])('"%s" with %o gives "%s"', (text, replacements, expected) => {
  expect(stringReplace(text, replacements as Record<string, string> | undefined)).toBe(expected)
})
