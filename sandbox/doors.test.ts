/*
 * Tries the sandbox's own controls over HTTP: resetting its records, making requests fail, and
 * reading back what was asked. Each test starts a sandbox for itself, so faults and records don't
 * leak from one to the next. Most log in through `headersOf`, set faults, send ordinary API
 * requests and then compare the state with what the client got.
 */
import { get } from 'node:http'
import { expect, test } from 'vitest'
import { lucia, startSandbox } from './testing.ts'

const coffee = { type_id: 0, amount: 2.5, date: '2026-03-02 08:10:00' }

test('a reset lays records over the sample, and a number makes that many expenses', async () => {
  const { reset, state } = await startSandbox()
  await reset({
    expenses: 2500,
    users: [
      { id: 101, language: 'en' },
      { id: 999, name: 'New' },
    ],
    signed: [],
  })
  const { users, expenses } = await state()
  expect(users.find((one) => one.id === 101)).toMatchObject({ name: 'Lucía Ferrer', language: 'en' })
  // Records with an unknown id go to the end of the list, and nothing is filled in for them.
  expect(users.at(-1)).toEqual({ id: 999, name: 'New' })
  const own = expenses.filter((one) => one.user_id === 101)
  expect(own).toHaveLength(2500)
  expect(new Set(own.map((one) => one.date?.slice(0, 4))).size).toBeGreaterThan(2)

  // Each reset starts from the sample again, so the user added before is gone.
  await reset({ reports: [] })
  expect((await state()).reports).toEqual([])
  expect((await state()).users.at(-1)?.name).not.toBe('New')
})

test.each([
  ['before', 0],
  ['after', 1],
])('a line cut "%s" the request has taken effect stores %i expenses', async (drop, stored) => {
  const { call, faults, headersOf, state } = await startSandbox()
  const headers = await headersOf(lucia)
  const before = (await state()).expenses.length
  // With `times: 1` the fault is used up by the first request, and the same request sent again
  // goes through.
  await faults([{ method: 'POST', path: '/api/exp*', drop, times: 1 }])
  const send = async () => (await call('/api/expenses', { method: 'POST', headers, json: coffee })).json()
  await expect(send()).rejects.toThrow()
  // "before" leaves the number as it was; "after" stores the expense although the client saw an
  // error.
  expect((await state()).expenses).toHaveLength(before + stored)
  await expect(send()).resolves.toMatchObject({ status: 'ok' })
})

test('an answer is held, though other faults come and go, until it is let go', async () => {
  const { call, faults, headersOf, state } = await startSandbox()
  const headers = await headersOf(lucia)
  const before = (await state()).expenses.length
  const hold = { method: 'POST', path: '/api/expenses', hold: true }
  await faults([hold])
  let hasCome = false
  const answer = call('/api/expenses', { method: 'POST', headers, json: coffee }).then(({ status }) => {
    hasCome = true
    return status
  })
  // The expense shows up in the state while its answer is still kept back, so the request has
  // already taken effect.
  await expect.poll(async () => (await state()).expenses.length).toBe(before + 1)
  // The new list must name the hold again, with the same method and path, or replacing the faults
  // would let the answer go.
  await faults([{ path: '/api/categories', status: 500 }, hold])
  expect((await call('/api/categories', { headers })).status).toBe(500)
  expect(hasCome).toBe(false)
  await faults([])
  expect(await answer).toBe(200)
})

test('the requests are told as they came, with what was answered', async () => {
  const { call, faults, headersOf } = await startSandbox()
  const headers = await headersOf(lucia)
  await faults([{ path: '/api/reports', status: 403, body: { message: 'Closed' } }])
  expect(await (await call('/api/reports?statuses[]=3&statuses[]=4', { headers })).json()).toEqual({
    message: 'Closed',
  })
  const requests = await (await call('/sandbox/requests')).json()
  // The token request comes from `headersOf`. Requests to the sandbox's own controls aren't in the
  // list.
  expect(requests.map((one: { path: string }) => one.path)).toEqual(['/oauth/token', '/api/reports'])
  expect(requests[1]).toMatchObject({ method: 'GET', query: { statuses: ['3', '4'] }, status: 403, headers })
})

test('a streamed answer comes in pieces that cut a character in two', async () => {
  const { url, headersOf } = await startSandbox()
  const headers = { ...(await headersOf(lucia)), 'x-stream': 'true' }
  const pieces: Buffer[] = []
  // `fetch` puts together what has arrived meanwhile.
  await new Promise((resolve) =>
    get(`${url}/api/categories`, { headers }, (answer) =>
      answer.on('data', (piece) => pieces.push(piece)).on('end', resolve),
    ),
  )
  // Decoding half a character gives U+FFFD, which proves the cut. The text is whole again only
  // when the bytes are joined before decoding, as below.
  expect(pieces[0]!.toString()).toContain('\uFFFD')
  expect(JSON.parse(Buffer.concat(pieces).toString()).data[1].name).toBe('Restauración')
})
