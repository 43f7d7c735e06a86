/*
 * Follows one suggested pair of expense and payment through the sandbox: a payment that doesn't
 * fit is refused first, then the suggested one is reconciled and undone. The steps build on each
 * other, as the last one needs the link made before it.
 */
import { expect, test } from 'vitest'
import { lucia, startSandbox } from './testing.ts'

test('a payment is reconciled with its expense, with a reason when they differ, and given back', async () => {
  const { call, headersOf, state } = await startSandbox()
  const headers = await headersOf(lucia)
  const post = (path: string, json = {}) => call(path, { method: 'POST', headers, json })
  const { data: pairs } = await (await post('/api/cards/401/actions/match-reconcile')).json()
  const [{ expense, movements }] = pairs
  // Fetches the state anew on each call, since an earlier copy would not show what the requests
  // changed.
  const statusNow = async () => (await state()).expenses.find((one) => one._id === expense._id)?.conciliation_status

  const unlike = (await state()).movements.find((one) => one.description === 'MESON EL FARO')!
  const json = { expense_ids: [expense._id], movement_ids: [unlike._id] }
  expect((await post('/api/expenses/reconcile-multiple', json)).status).toBe(422)

  await post(`/api/expenses/${expense._id}/actions/reconcile?movement_id=${movements[0]._id}`)
  // Equal amounts are expected to give status 1 and differing ones 2.
  expect(await statusNow()).toBe(movements[0].amount === expense.amount ? 1 : 2)
  const group = await call(`/api/movements/${movements[0]._id}/reconcile-multiple`, { headers })
  expect((await group.json()).data.expenses[0]._id).toBe(expense._id)

  await post(`/api/expenses/${expense._id}/actions/deconcile`)
  expect(await statusNow()).toBe(0)
})
