import { expect, test } from 'vitest'
import { fillDecimals, getDecimalsOrDefault, round } from './numbers'

test.each([
  [1.005, 2, 1.01],
  [-1.005, 2, -1],
  [2.675, 2, 2.68],
  [0.1 + 0.2, 2, 0.3],
  [2.5, 0, 3],
  [-2.5, 0, -2],
  ['3,456', '2', 3.46],
  ['12 km', 1, 12],
  ['1,234.5', 3, 1.234],
  ['abc', 2, 0],
  [null, 2, 0],
  [5.4, undefined, 5],
])('%s at %s decimals rounds to %s', (value, decimals, expected) => {
  expect(round(value, decimals)).toBe(expected)
})

test.each([
  [7, 2, true, '7.00'],
  [1234.5, 0, ',', '1235'],
  [1.5, 2, ',', '1,50'],
] as const)('%s at %s decimals with the mark %s is written %s', (value, decimals, mark, expected) => {
  expect(round(value, decimals, mark)).toBe(expected)
})

test.each([
  [-0.5, 2, ',', '-0,50'],
  [12.345, 2, '.', '12.345'],
  [null, 2, true, '0.00'],
  [3, 0, ',', '3'],
  [640000.1 + 720000.2, 2, ',', '1360000,30'],
] as const)('%s filled to %s decimals with the mark %s is written %s', (value, decimals, mark, expected) => {
  expect(fillDecimals(value, decimals, mark)).toBe(expected)
})

test('without a mark the digits come apart', () => {
  expect(fillDecimals('12,3', 2)).toEqual(['12', '30'])
})

test.each([
  [undefined, 2],
  ['x', 2],
  [-1, 2],
  [0, 0],
  ['3', 3],
  [2.9, 2],
])('a configuration of %s asks for %s decimals', (given, expected) => {
  expect(getDecimalsOrDefault(given)).toBe(expected)
})
