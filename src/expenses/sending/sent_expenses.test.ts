import { expect, test } from 'vitest'
import type { Expense } from '../../core/records/expense'
import { likenessOf } from './recognition'
import { findAnswers } from './sent_expenses'

const expense = { _id: 'localId_1', type_id: 2, amount: 3.25, date: '2026-03-04 10:20:00' } as Expense

test.each<[sent: Record<string, unknown>, stored: Record<string, unknown>, isAsSent: boolean]>([
  [{ note: '', tags: [] }, {}, true],
  [{ note: '', project: 'A' }, { project: 'A' }, true],
  [{ note: 'Urgent' }, {}, false],
])('the fields %j that the service stores as %j: the expense is as it was sent, %s', (sent, stored, isAsSent) => {
  const answer = { ...expense, _id: 'e1', id: 'e1', custom_fields: stored }
  expect(likenessOf(answer, { ...expense, custom_fields: sent })?.apart === 0).toBe(isAsSent)
})

test.each([
  ['what the server has made since', '2026-03-01 10:00:00', true],
  ['nothing that was there for days', '2026-03-09 10:00:00', false],
])('an answer is looked for among %s, whatever the clock of the phone says', (_what, since, isKnown) => {
  const answer = { ...expense, _id: 'e1', created_at: '2026-03-04 10:21:00' }
  const [found] = findAnswers([{ _id: expense._id, expense, since }], [], [answer])
  expect(found?.stored?._id).toBe(isKnown ? 'e1' : undefined)
})

const toll = {
  ...expense,
  name: 'Toll',
  category_id: 7,
  payment_method_id: 1,
  custom_fields: { reason: 'Fair' },
} satisfies Partial<Expense> as Expense
const photographed = { ...toll, local_path: 'file:///11_1_1772619600000.jpg' }
const corrected = { name: 'Toll A6', amount: 3.5, ticket_num: 'T-1', custom_fields: { reason: 'Visit' } }

/** What the phone has sent, what the server has that the phone doesn't know, and which of these answers which of those. */
test.each<[what: string, sent: Partial<Expense>[], onServer: Partial<Expense>[], answers: unknown[]]>([
  ['one that was corrected at a desk', [toll], [{ ...toll, ...corrected }], ['e0']],
  [
    'a day without a time, which comes back with midnight',
    [{ ...toll, date: '2026-03-04' }],
    [{ date: '2026-03-04 00:00:00' }],
    ['e0'],
  ],
  [
    'a picture, whatever was corrected beside it',
    [photographed],
    [{ ...photographed, ...corrected, date: '2026-03-01 08:00:00' }],
    ['e0'],
  ],
  [
    'another picture of the same toll',
    [photographed],
    [{ ...photographed, local_path: 'file:///11_1_1772619700000.jpg' }],
    [undefined],
  ],
  ['two equal tolls, of which one has arrived', [toll, toll], [toll], ['e0', undefined]],
  ['two equal tolls, of which one was corrected', [toll, toll], [{ ...toll, amount: 5 }, toll], ['e1', 'e0']],
  [
    'two tolls of one minute, corrected in another order',
    [toll, { ...toll, amount: 9 }],
    [
      { ...toll, amount: 9, name: 'Toll A6' },
      { ...toll, name: 'Toll A7' },
    ],
    ['e1', 'e0'],
  ],
  ['a toll of another time', [toll], [{ ...toll, date: '2026-03-04 18:05:00' }], ['unclear']],
  [
    'two tolls of one minute, either of which may have become a third',
    [toll, { ...toll, amount: 9 }],
    [{ ...toll, amount: 5 }],
    ['unclear', undefined],
  ],
  [
    'a payment that its card has brought at the same minute',
    [toll],
    [{ ...toll, name: 'AP-7', source: 'SOURCE_ZEL_CARD' }],
    [undefined],
  ],
  [
    'something else of the same minute',
    [toll],
    [{ ...toll, name: 'Lunch', amount: 14, category_id: 2, custom_fields: {} }],
    [undefined],
  ],
])('%s', (_what, sent, onServer, answers) => {
  const records = onServer.map((one, index) => ({ ...toll, ...one, _id: `e${index}` }))
  const found = findAnswers(
    sent.map((one, index) => ({ _id: `localId_${index}`, expense: { ...toll, ...one } })),
    [],
    records,
  )
  expect(found.map(({ stored, isUnclear }) => (isUnclear ? 'unclear' : stored?._id))).toEqual(answers)
})

test.each([
  ['as it was sent', toll, 'e1'],
  ['otherwise, perhaps entered anew at a desk', { ...toll, amount: 3.5 }, undefined],
])('what was deleted before its answer came is deleted where it stands %s', (_what, record, id) => {
  const [found] = findAnswers([{ _id: 'localId_1', expense: toll, deleted: true }], [], [{ ...record, _id: 'e1' }])
  expect(found?.stored?._id).toBe(id)
})
