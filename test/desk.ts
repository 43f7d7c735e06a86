import { expect } from 'vitest'
import type { Phone } from './app'

/** Phones say in whole seconds since when they know everything: a change in the same second would pass them by. */
export const nextSecond = () => new Promise((resolve) => setTimeout(resolve, 1010 - (Date.now() % 1000)))

/** Somebody else takes a report or an advance on in its workflow, at a desk. `record` is its path in the API. */
export async function act(phone: Phone, person: string, record: string, action: string, comment = ''): Promise<void> {
  await nextSecond()
  const ask = async (path: string, body?: object, headers = {}) => {
    const answer = await fetch(phone.url + path, {
      method: body ? 'POST' : 'GET',
      headers: { 'content-type': 'application/json', ...headers },
      body: body && JSON.stringify(body),
    })
    expect(answer.status).toBe(200)
    return answer.json()
  }
  const client = { client_id: '3', client_secret: 'sandbox-secret-3', grant_type: 'password', scope: '*' }
  const account = { username: `${person}@brisaluz.example`, password: 'Zelvanto-1' }
  const { access_token } = await ask('/oauth/token', { ...client, ...account })
  const headers = { authorization: `Bearer ${access_token}`, company: '11' }
  const { data } = await ask(`${record}/actions`, undefined, headers)
  const { id } = data.find((one: { action: string }) => one.action === action)
  await ask(`${record}/actions/${id}`, { comment }, headers)
}
