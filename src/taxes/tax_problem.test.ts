import { expect, test } from 'vitest'
import { activeEnvironment } from '../core/config/global'
import { saveJSONInLocalStorage } from '../core/storage'
import { getSum, withBase } from '../ui/values/taxes'
import { findTaxProblem, getBreakdownText } from './tax_problem'

saveJSONInLocalStorage(
  [
    { key: 'lang-no-tax', value: 'None' },
    { key: 'lang-tax-error1', value: 'Wrong:' },
    { key: 'lang-save-expense-confirmation', value: 'Save?' },
  ],
  'dictionary',
)

test('the base of a single line follows the amount until the user writes one', () => {
  expect(withBase([{ p: 21, b: 0 }], 10)).toEqual([{ p: 21, b: '8.26' }])
  expect(withBase([{ p: 21, b: '5' }], 10)).toEqual([{ p: 21, b: '5' }])
  const two = [
    { p: 21, b: 100 },
    { p: 10, b: 50 },
  ]
  expect(withBase(two, 10)).toBe(two)
  expect([getSum(two), getBreakdownText(two)]).toEqual([176, '100 + (100 x 21%) + 50 + (50 x 10%)'])
  expect(getBreakdownText([{ p: 5.2, b: '8.50' }])).toBe('8,50 + (8,50 x 5,2%)')
})

const expense = { type_id: 0, tax_model_id: 1 }
const line = (b: number | string) => [{ p: '21', b }]

test.each<[what: string, problem: string | undefined, amount: number, base: number | string, mandatory?: boolean]>([
  ['a cent lost in rounding', undefined, 10, '8.26'],
  ['a wrong base', 'Wrong:\n8,20 + (8,20 x 21%) = 9,92\nSave?', 10, '8.20'],
  ['no taxes', 'None\nSave?', 10, 0],
  ['no taxes where they are a must', 'None', 10, 0, true],
  ['nothing paid', undefined, 0, 0, true],
])('taxes are checked against the amount: %s', (_what, text, amount, base, mandatory = false) => {
  expect(findTaxProblem({ ...expense, amount }, line(base), mandatory)?.text).toBe(text)
})

test('yen that get lost in rounding are nobody’s problem', () => {
  const find = (currency: string) => findTaxProblem({ ...expense, amount: 13870 }, line(11463), false, currency)?.text
  expect([find('JPY'), find('EUR')]).toEqual([undefined, expect.stringContaining('Wrong')])
})

test('taxes that the company hides, and those of Mexico, are nobody’s problem', () => {
  const find = (type_id: number) => findTaxProblem({ ...expense, type_id, amount: 10 }, line(0), true)
  const hide = (hide_taxes: object) =>
    saveJSONInLocalStorage({ settings: { settings: { app: { hide_taxes } } } }, 'current_user')
  hide({ entities: [1] })
  expect([find(0), find(1)]).toEqual([{ text: 'None', mayContinue: false }, undefined])
  hide({ hideAll: true })
  expect(find(0)).toBeUndefined()
  hide({})
  activeEnvironment().host_identifier = 'MX'
  expect(find(0)).toBeUndefined()
  activeEnvironment().host_identifier = undefined
})
