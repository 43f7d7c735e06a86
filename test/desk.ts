import { expect } from 'vitest'
import type { Phone } from './app'

/** Phones say in whole seconds since when they know everything: a change in the same second would pass them by. */
export const nextSecond = () => new Promise((resolve) => setTimeout(resolve, 1010 - (Date.now() % 1000)))

type Ask = (path: string, body?: object, method?: string) => Promise<{ data: unknown }>

/** Somebody at a desk: what they ask of the service goes past the phone. */
async function sitDown({ url }: Phone, person: string): Promise<Ask> {
  const askWith =
    (headers: Record<string, string>): Ask =>
    async (path, body, method = body ? 'POST' : 'GET') => {
      const answer = await fetch(url + path, {
        method,
        headers: { 'content-type': 'application/json', ...headers },
        body: body && JSON.stringify(body),
      })
      expect(answer.status).toBe(200)
      return answer.json()
    }
  const client = { client_id: '3', client_secret: 'sandbox-secret-3', grant_type: 'password', scope: '*' }
  const account = { username: `${person}@brisaluz.example`, password: 'Zelvanto-1' }
  const { access_token } = (await askWith({})('/oauth/token', { ...client, ...account })) as { access_token?: string }
  return askWith({ authorization: `Bearer ${access_token}`, company: '11' })
}

/** Somebody else takes a report or an advance on in its workflow, at a desk. `record` is its path in the API. */
export async function act(phone: Phone, person: string, record: string, action: string, comment = ''): Promise<void> {
  await nextSecond()
  const ask = await sitDown(phone, person)
  const { data } = await ask(`${record}/actions`)
  const { id } = (data as { id: number; action: string }[]).find((one) => one.action === action)!
  await ask(`${record}/actions/${id}`, { comment })
}

/** Changes some fields of a record at a desk. */
export async function change(phone: Phone, person: string, record: string, fields: object): Promise<void> {
  const ask = await sitDown(phone, person)
  await ask(record, fields, 'PUT')
}
