/*
 * Checks what the sandbox does with the fields of a request. A table of bad expenses must each be
 * refused with the names of the wrong fields, and a series of updates must change nothing beyond
 * what they name.
 */
import { expect, test } from 'vitest'
import { lucia, startSandbox } from './testing.ts'

const coffee = { type_id: 0, category_id: 101, amount: '2.50', date: '2026-03-02 08:10:00' }

test.each([
  ['without an amount', { amount: '' }, ['amount']],
  ['with a comma in the amount', { amount: '12,5' }, ['amount']],
  ['on a day that the calendar lacks', { date: '2026-02-30 10:00:00' }, ['date']],
  ['in an unknown category', { category_id: 999 }, ['category_id']],
  ['with texts that stand for lost values', { name: 'undefined', card_id: 'null' }, ['card_id', 'name']],
])('an expense %s is refused, and its field named', async (_, fields, wrong) => {
  const { call, headersOf } = await startSandbox()
  // The case's fields are spread last and replace those of `coffee`. The form turns every value
  // into text, so 999 travels as "999".
  const body = new URLSearchParams({ ...coffee, ...fields } as never)
  const answer = await call('/api/expenses', { method: 'POST', headers: await headersOf(lucia), body })
  expect(answer.status).toBe(422)
  // Sorting makes the order of the errors irrelevant, so the expected names in the table must be
  // in alphabetical order.
  expect(Object.keys((await answer.json()).errors).sort()).toEqual(wrong)
})

test('a form leaves alone what it does not name, and its ids become numbers', async () => {
  const { call, headersOf, state } = await startSandbox()
  const headers = await headersOf(lucia)
  const put = async (path: string, json: object | URLSearchParams) => {
    const body = json instanceof URLSearchParams ? { body: json } : { json }
    return (await (await call(path, { method: 'PUT', headers, ...body })).json()).data
  }
  const filed = (await state()).expenses.find((one) => one.report_id === 'r1')!
  expect((await put(`/api/expenses/${filed._id}`, { name: 'Otra cosa' })).report_id).toBe('r1')

  // The brackets spell a path: the value must arrive nested under `rules` and `categories`, as the
  // number 8 in a list.
  const limits = new URLSearchParams({ name: 'Curso', 'limits[rules][categories][0]': '8' })
  expect((await put('/api/reports/r1', limits)).limits).toEqual({ rules: { categories: [8] } })

  await put('/api/advance-payments/a2', { name: 'Bilbao', report_ids: ['r1'] })
  // This second update leaves out `report_ids`, so the report must still point to the advance
  // payment that the first one gave it.
  await put('/api/advance-payments/a2', { comments: 'Dos días' })
  expect((await state()).reports.find((one) => one._id === 'r1')?.advance_payment_id).toBe(2)
})
