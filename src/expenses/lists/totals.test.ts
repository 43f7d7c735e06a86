import { beforeAll, expect, test } from 'vitest'
import type { Category } from '../../core/records/category'
import type { Expense } from '../../core/records/expense'
import { type Modules, register } from '../../core/registry'
import { saveJSONInLocalStorage } from '../../core/storage'
import { findCategory } from '../../masterdata/category_tree'
import { dayjs } from '../../ui/dates'
import { getExpensesTotalAmount, getTotalPayableAmount, getTotalsByDayAndCategory } from './totals'

beforeAll(() => {
  register('categoryRepository', { findCategory } as Modules['categoryRepository'])
  saveJSONInLocalStorage(
    [
      { id: 1, name: 'efectivo' },
      { id: 2, name: 'tarjeta', is_payable: false },
    ],
    'payment_methods',
  )
})

const limited = (pay_max: number): Category[] => [
  { id: 1, name: 'Catering', icon: '', tariffs: [{ pivot: { max_amount: 50, pay_max } }] },
]
const spent = (amount: number, more: Partial<Expense> = {}) =>
  ({ amount, category_id: 1, type_id: 0, status_id: 1, date: '2024-03-05 12:00:00', ...more }) as Expense

test.each<[what: string, expenses: Expense[], pay_max: number, total: number, payable: number, paid: number]>([
  ['above the limit', [spent(50), spent(30)], 0, 80, 80, 50],
  ['below the limit', [spent(30)], 0, 30, 30, 30],
  ['below a limit that is always paid', [spent(30)], 1, 30, 30, 50],
  ['more returned than the limit', [spent(-80)], 0, -80, -80, -50],
  ['less returned than a limit that is always paid', [spent(-10)], 1, -10, -10, -50],
  ['nothing but a cancelled expense', [spent(30, { status_id: 3 })], 1, 0, 0, 0],
  ['nothing that is paid back', [spent(30, { payable: false })], 1, 30, 0, 0],
  ['paid by a card that is not paid back', [spent(30, { payment_method_id: 2 }), spent(5)], 0, 35, 5, 5],
  ['said to be paid back, whatever the card', [spent(30, { payment_method_id: 2, payable: true })], 0, 30, 30, 30],
])('a day in a category with a limit of 50: %s', (_what, expenses, pay_max, total, payable, paid) => {
  expect(getTotalsByDayAndCategory({ '2024-03-05': { 1: expenses } }, limited(pay_max))).toEqual({
    '2024-03-05': { 1: { totalAmount: total, totalPayableAmount: payable, payableAmount: paid } },
  })
})

test('a tariff that says no limit is none', () => {
  const [category] = limited(1)
  Object.assign(category!.tariffs![0]!.pivot, { max_amount: null })
  expect(getTotalPayableAmount([spent(70)], [category!])).toBe('70,00')
})

test('mileage has no limit, and each day has its own', () => {
  const mileage = spent(80, { type_id: 2, category_id: 1 })
  const nextDay = spent(60, { date: null, created_at: '2024-03-06 08:00:00' })
  expect(getTotalPayableAmount([spent(70), mileage, nextDay], limited(0))).toBe('180,00')
  // One that says nothing of its time is today's, as in every list.
  const today = spent(60, { date: dayjs().format('YYYY-MM-DD 12:00:00') })
  expect(getTotalPayableAmount([spent(70, { date: null }), today], limited(0))).toBe('50,00')
})

test('totals are written without the noise of binary fractions', () => {
  expect(getTotalPayableAmount([spent(0.1), spent(0.2)], [])).toBe('0,30')
  expect(getTotalPayableAmount([], [])).toBe('0,00')
  expect(
    getExpensesTotalAmount([spent(5, { rate_amount: '5.5' }), spent(1, { rate_amount: null })], 'rate_amount'),
  ).toBe(5.5)
})
