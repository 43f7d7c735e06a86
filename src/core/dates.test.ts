import { expect, test } from 'vitest'
import { getGMTDateObj } from './dates'

test('dates are cut into parts', () => {
  const parts = { year: 2024, month: '03', day: '05', hour: '09', min: '07', sec: '03' }
  expect(getGMTDateObj(new Date('2024-03-05T11:07:03+02:00'))).toEqual(parts)
})
