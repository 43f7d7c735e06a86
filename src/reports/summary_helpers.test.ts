import runtime from 'handlebars/runtime'
import { expect, test } from 'vitest'
import './summary_helpers'

const { getBarPercentage, getBarMarginLeftPercentage, getAmountColor } = runtime.helpers

test.each<[max: number, min: number, amount: number, width: string, left: string]>([
  [150, 0, 75, '50.0', '0.0'],
  [150, -50, 150, '75.0', '25.0'],
  [150, -50, -50, '25.0', '0.0'],
  [150, -50, -20, '10.0', '15.0'],
  [0, 0, 0, '0.0', '0.0'],
])('bars from %d down to %d: %d', (max, min, amount, width, left) => {
  expect([getBarPercentage!(max, min, amount, {}), getBarMarginLeftPercentage!(max, min, amount, {})]).toEqual([
    width,
    left,
  ])
})

test('an amount beside the one that is paid back stands out when they differ', () => {
  const colors = [
    [100, 80],
    [80, 100],
    [-80, 80],
  ].map((amounts) => getAmountColor!(...amounts, {}))
  expect(colors).toEqual(['color-3', 'c-secondary', ''])
})
