import { expect, test } from 'vitest'
import type { Reply } from '../../test/api'
import { startSession } from '../../test/session'
import { getBusinessInfoWithLocale } from './business_lookup'

const ok = (business_name: string): Reply => ({ body: { status: 'ok', data: [{ business_name }] } })
const token: Reply = { body: { token: 'secret' } }

test.each<[what: string, answers: Record<string, Reply>, expected: string | true]>([
  ['the first country that knows it', { auth: token, ES: ok('Spanish'), FR: ok('French') }, 'Spanish'],
  ['the only country that knows it', { auth: token, ES: { status: 403 }, FR: ok('French') }, 'French'],
  ['no country', { auth: token, api: ok('From the API') }, 'From the API'],
  ['no token', { auth: { body: {} }, ES: ok('Spanish'), api: ok('From the API') }, 'From the API'],
  ['no service', { auth: { status: 401 } }, true],
])('a tax id leads to its merchant: %s', async (_what, answers, expected) => {
  const session = startSession(({ path }) => {
    const [, asked] = path.match(/businesses\/(auth|ES|FR)/) ?? []
    return answers[asked ?? 'api'] ?? { status: 404, body: { status: 'error' } }
  })
  const found = await getBusinessInfoWithLocale('B-1/2', ['ES', 'FR'])
  expect(found === true || found.data[0]?.business_name).toBe(expected)
  // A refusal of another service is no reason to leave.
  expect(session.logout).not.toHaveBeenCalled()
})
