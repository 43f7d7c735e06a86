import { expect, test } from 'vitest'
import { rateAsMeant } from './typed_rate'

test.each([
  ['1.472', 'KRW', 'EUR', 1472],
  ['17.180', 'IDR', 'EUR', 17180],
  ['1.085', 'USD', 'EUR', 1.085],
  ['163.215', 'JPY', 'EUR', 163.215],
  ['460.250', 'NGN', 'USD', 460.25],
  ['1472.125', 'KRW', 'EUR', 1472.125],
  ['58.250', 'KRW', 'CZK', 58.25],
])('a rate of "%s" %s for one %s is %d', (typed, currency, companyCurrency, rate) => {
  expect(rateAsMeant(typed, currency, companyCurrency)).toBe(rate)
})
