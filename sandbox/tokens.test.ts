/*
 * Checks logging in and the life of tokens over HTTP: expiry and refresh, locking, refused
 * accounts, accounts tied to a host name, and delegated sessions. Each test starts its own
 * sandbox, so failed logins or used tokens in one can't affect another. Within a test the order of
 * the requests matters, because they change what the server remembers.
 */
import { expect, test } from 'vitest'
import { lucia, startSandbox } from './testing.ts'

const me = '/api/me'

test('a token that has run out is refused everywhere until it is refreshed, once', async () => {
  const { call, faults, grant, logIn } = await startSandbox()
  const { access_token, refresh_token } = await logIn(lucia)
  const statusOf = async (token: string) => (await call(me, { headers: { authorization: `Bearer ${token}` } })).status
  // The planted 401 is answered once, to the expenses request below. The token still opens the
  // profile before that request and no longer does after it, so the refusal holds for other paths
  // too.
  await faults([{ path: '/api/expenses', status: 401, times: 1 }])
  expect(await statusOf(access_token)).toBe(200)
  await call('/api/expenses', { headers: { authorization: `Bearer ${access_token}` } })
  expect(await statusOf(access_token)).toBe(401)

  // Refreshing looks at used pairs, not at expired ones, so it still works after the access token
  // has run out. The first refresh marks the pair as used, which is why repeating the same request
  // fails.
  const refresh = { grant_type: 'refresh_token', refresh_token }
  const renewed = await grant(refresh)
  expect(await statusOf(renewed.access_token)).toBe(200)
  expect(await grant(refresh)).toMatchObject({ status: 401, message: 'The refresh token is invalid.' })
})

test('wrong passwords are counted until the account is locked', async () => {
  const { logIn } = await startSandbox()
  const answers = []
  for (let turn = 0; turn < 5; turn += 1) answers.push(await logIn(lucia, 'wrong'))
  // The hint counts the tries that are left: 4 after the first wrong password, 1 after the fourth.
  // The fifth locks the account and brings no hint; from then on even the right password is
  // refused.
  expect(answers.map((answer) => answer.hint)).toEqual([4, 3, 2, 1, undefined])
  expect(answers[4].error).toBe('LoginErrorLimitExceededException')
  expect((await logIn(lucia)).error).toBe('LoginErrorLimitExceededException')
})

test.each([
  ['tomas', { errors: { code: 'VALIDATION_ERROR' } }],
  ['oscar', { errors: { error: 'INACTIVE_USER_LOGIN' } }],
])('%s is refused with a reason of their own', async (name, reason) => {
  const { logIn } = await startSandbox()
  expect(await logIn(`${name}@brisaluz.example`)).toMatchObject({ status: 403, ...reason })
})

test('an account is open at its own host only', async () => {
  const { call, grant } = await startSandbox()
  const camille = { grant_type: 'password', username: 'camille@canopee.example', password: 'Zelvanto-1' }
  const identifier = { identifier: camille.username }
  const host = await (await call('/api/getAuthProvider', { method: 'POST', json: identifier })).json()
  expect(new URL(host.api_url).hostname).toBe('localhost')
  expect(await grant(camille)).toMatchObject({ error: 'invalid_grant' })

  // The mask is removed before decoding, and the last two decoded characters are dropped.
  const client = { client_id: unmasked(host.client_id), client_secret: unmasked(host.secret_id) }
  expect(await grant({ ...camille, ...client })).toMatchObject({ error: 'invalid_client' })
  const body = JSON.stringify({ ...camille, ...client })
  const headers = { 'content-type': 'application/json' }
  const there = await fetch(`${host.api_url}/oauth/token`, { method: 'POST', headers, body })
  expect(there.status).toBe(200)
})

/** As the app takes the mask off. */
const unmasked = (value: string) =>
  Buffer.from(value.replace(Buffer.from('sandbox-mask-00018').toString('base64'), ''), 'base64')
    .toString()
    .slice(0, -2)

test('a delegate acts for a colleague, in the company of the delegation', async () => {
  const { call, logIn } = await startSandbox()
  const { access_token } = await logIn('pau@brisaluz.example')
  const delegate = async (delegator: string) => {
    const headers = { authorization: `Bearer ${access_token}` }
    const json = { delegatee: '104', delegator, hoursUtcOffset: 1 }
    return call('/api/auth/delegatedLogin', { method: 'POST', headers, json })
  }
  expect((await delegate('103')).status).toBe(400)
  const { access_token: token } = await (await delegate('101')).json()
  // The token opens the delegator's data, while the delegatee header must name the person who
  // really acts: 104 is accepted, 105 gets a 400.
  const read = (delegatee: string) => call(me, { headers: { authorization: `Bearer ${token}`, delegatee } })
  expect((await (await read('104')).json()).data.name).toBe('Lucía Ferrer')
  expect((await read('105')).status).toBe(400)
})
