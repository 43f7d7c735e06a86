import { expect, test } from 'vitest'
import * as expenseTypePriorityResolver from './allowed_types'

const [receipt, invoice] = [0, 1]
const both = [receipt, invoice]

test.each([
  ['nothing says otherwise', undefined, undefined, receipt, both, receipt],
  ['the settings want invoices', [1], undefined, receipt, [1], invoice],
  ['the settings name them in another order', [1, 0], [1], receipt, both, receipt],
  ['the settings name none of them', [2, 4], [1], receipt, [1], invoice],
  ['the category wants receipts', undefined, [0], invoice, [0], receipt],
])('a new expense when %s', (_when, settingsEntityIds, categoryEntityIds, expenseType, entityIds, type) => {
  const question = { settingsEntityIds, categoryEntityIds, expenseType, opensStored: false }
  const answer = expenseTypePriorityResolver.processExpenseEntityPrioritization(question)
  expect(answer).toEqual({ entityIds, expenseType: type })
})

test('a stored receipt opens as one where only invoices are allowed by now, until its category changes', () => {
  const decide = (opensStored: boolean) =>
    expenseTypePriorityResolver.processExpenseEntityPrioritization({
      settingsEntityIds: [1],
      expenseType: receipt,
      opensStored,
    })
  expect(decide(true)).toEqual({ entityIds: both, expenseType: receipt })
  expect(decide(false)).toEqual({ entityIds: [1], expenseType: invoice })
})
