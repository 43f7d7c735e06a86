import { expect, test } from 'vitest'
import type { Comparison, Difference } from '../core/records/reconciliation'
import { register } from '../core/registry'
import { saveJSONInLocalStorage } from '../core/storage'
import {
  getShowReasonFromMatchesDataTable,
  getStatusFromMatchesDataTable,
  isExchangedByBank,
  isMatchedWithTolerance,
} from './differences'

const TOLERANCE = 25
const letCompanyHave = (...ids: number[]) =>
  saveJSONInLocalStorage(
    { active_company: 1, companies: [{ id: 1, license: { features: ids.map((id) => ({ id })) } }] },
    'current_user',
  )

const equal: Difference = { diff: 0, errors: [], insideTolerance: false, movements: [], expenses: [] }

test.each<[string, Partial<Difference>, string, string]>([
  ['equal', {}, 'success', 'success'],
  ['let through', { diff: 3.5, insideTolerance: true }, 'warning', 'error'],
  ['too far apart', { diff: 3.5 }, 'error', 'error'],
  ['equal, but something is wrong', { errors: ['?'] }, 'error', 'error'],
  ['no number', { diff: '0' as never }, 'error', 'error'],
])('a field that is %s shows as %j with %s, without tolerance as %s', (_, found, tolerant, strict) => {
  letCompanyHave(TOLERANCE)
  expect(getStatusFromMatchesDataTable({ ...equal, ...found })).toBe(tolerant)
  letCompanyHave()
  expect(getStatusFromMatchesDataTable({ ...equal, ...found })).toBe(strict)
})

test.each<[Record<string, Partial<Difference>>, boolean]>([
  [{}, false],
  [{ date: { errors: ['?'] } }, false],
  [{ amount: { diff: 3.5, insideTolerance: true } }, false],
  [{ amount: { diff: 3.5 } }, true],
  [{ date: { diff: 1, insideTolerance: true } }, true],
  [{ vat: { diff: 1 } }, true],
])('%j needs a reason: %s', (found, expected) => {
  const diffs = Object.fromEntries(
    ['amount', 'date', 'card_id', ...Object.keys(found)].map((field) => [field, { ...equal, ...found[field] }]),
  )
  expect(getShowReasonFromMatchesDataTable({ diffs } as Comparison)).toBe(expected)
})

test('a proposed pair is marked when an amount of the bank is not that of the expense, whatever its sign', () => {
  const pair = (amount: number, ...charged: number[]) =>
    isMatchedWithTolerance({ expense: { amount }, movements: charged.map((each) => ({ amount: each })) })
  expect([pair(-50, 50, 50), pair(50, 50, 49), pair(50, 0), pair(0, 12), pair(50)]).toEqual([
    false,
    true,
    false,
    false,
    false,
  ])
})

test('the expense takes over the amount of the bank where only the exchange rates differ', () => {
  register('companyRepository', { getCompanyCurrencyCode: () => 'EUR' } as never)
  const isExchanged = (expense: object = {}, movement: object = {}, others: object[] = []) =>
    isExchangedByBank({
      expenses: [{ currency: 'USD', rate_amount: '100', amount: 91.2, ...expense }, ...others],
      movements: [
        { amount: 91.5, currency_conversion: { original_amount: 100, original_currency_code: 'USD' }, ...movement },
      ],
    } as unknown as Comparison)
  expect(isExchanged()).toBe(true)
  expect(isExchanged({ amount: 91.5 })).toBe(false)
  expect(isExchanged({ rate_amount: '99' })).toBe(false)
  expect(isExchanged({ rate_amount: null })).toBe(false)
  expect(isExchanged({ currency: 'EUR' })).toBe(false)
  expect(isExchanged({}, {}, [{}])).toBe(false)
})
