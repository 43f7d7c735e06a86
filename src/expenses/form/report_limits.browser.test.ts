import { beforeAll, expect, test } from 'vitest'
import { drawPage } from '../../../test/page'
import type { ReportLimits } from '../../core/records/report_type'
import { currentPage } from '../../ui/page'
import { isValidExpenseByReportLimits } from './report_limits'

beforeAll(drawPage)

const receipt = { type_id: 0, category_id: 4, payment_method: 'efectivo', payment_method_id: 1 }
test.each<[what: string, rules: object, expense: object, fits: boolean]>([
  ['a category that it does not take', { categories: [3, 5] }, receipt, false],
  ['a category that it takes, whatever it is written as', { categories: ['4'] }, receipt, true],
  ['mileage, which has no category', { categories: [3, 5] }, { ...receipt, type_id: 2 }, true],
  ['a type that it does not take', { entities: [2] }, receipt, false],
  ['a way to pay by its name', { paymentMethods: ['efectivo'] }, receipt, true],
  ['a way to pay by its id', { paymentMethods: [1] }, receipt, true],
  ['another way to pay', { paymentMethods: ['tarjeta'] }, receipt, false],
  ['no way to pay', { paymentMethods: ['tarjeta'] }, { ...receipt, payment_method: '' }, true],
  ['a rule that is no list', { categories: 4 }, receipt, false],
])('a report with limits and %s', (_what, rules, expense, fits) => {
  expect(isValidExpenseByReportLimits({ rules } as ReportLimits, expense)).toBe(fits)
})

test('an expense that is not given is the one on the open form', () => {
  const limits = { rules: { categories: [3, 5] } }
  expect(isValidExpenseByReportLimits(limits)).toBe(true)
  currentPage().innerHTML = '<div class="js-expense-data-container" data-category="4"></div>'
  expect(isValidExpenseByReportLimits(limits)).toBe(false)
})
