import { expect, test } from 'vitest'
import type { Expense } from '../../core/records/expense'
import { findAnswers } from './sent_expenses'

const expense = { _id: 'localId_1', type_id: 2, amount: 3.25, date: '2026-03-04 10:20:00' } as Expense

test.each<[sent: Record<string, unknown>, stored: Record<string, unknown>, isKnown: boolean]>([
  [{ note: '', tags: [] }, {}, true],
  [{ note: '', project: 'A' }, { project: 'A' }, true],
  [{ note: 'Urgent' }, {}, false],
])('the fields %j that the service stores as %j: the expense is known again, %s', (sent, stored, isKnown) => {
  const answer = { ...expense, _id: 'e1', id: 'e1', custom_fields: stored }
  const [found] = findAnswers([{ _id: expense._id, expense: { ...expense, custom_fields: sent } }], [], [answer])
  expect(found?.stored?._id).toBe(isKnown ? 'e1' : undefined)
})

test.each([
  ['what the server has made since', '2026-03-01 10:00:00', true],
  ['nothing that was there for days', '2026-03-09 10:00:00', false],
])('an answer is looked for among %s, whatever the clock of the phone says', (_what, since, isKnown) => {
  const answer = { ...expense, _id: 'e1', created_at: '2026-03-04 10:21:00' }
  const [found] = findAnswers([{ _id: expense._id, expense, since }], [], [answer])
  expect(found?.stored?._id).toBe(isKnown ? 'e1' : undefined)
})
