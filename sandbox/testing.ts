/*
 * Runs an HTTP server around a fresh Sandbox for one test and returns helpers that talk to it
 * through fetch. Requests go through one function that adds the base URL and encodes JSON; logging
 * in, resetting and planting faults build on it. State is read over HTTP too, so a test holds a
 * snapshot that later changes don't reach.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { onTestFinished } from 'vitest'
import { Sandbox } from './service.ts'
import type { State } from './state.ts'

type Init = RequestInit & { json?: unknown }

/** A sandbox of its own for one test. */
export async function startSandbox() {
  const sandbox = new Sandbox()
  const server = createServer((request, response) => sandbox.handle(request, response, () => response.end()))
  // Port 0 lets the system pick a free port, which address() can tell only once the server
  // listens.
  await new Promise<void>((started) => server.listen(0, '127.0.0.1', started))
  onTestFinished(() => void server.close())
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  const call = (path: string, { json, ...init }: Init = {}) => {
    // The caller's headers win over the default, but must be a plain object: a Headers instance
    // spreads to nothing.
    const headers = { ...(json === undefined ? {} : { 'content-type': 'application/json' }), ...init.headers }
    const body = json === undefined ? init.body : JSON.stringify(json)
    return fetch(url + path, { ...init, headers, body })
  }
  const grant = async (fields: object) => {
    const client = { client_id: '3', client_secret: 'sandbox-secret-3', scope: '*' }
    const answer = await call('/oauth/token', { method: 'POST', json: { ...client, ...fields } })
    // The body is spread last, so a status field in it would replace the HTTP status.
    return { status: answer.status, ...(await answer.json()) }
  }
  const logIn = (username: string, password = 'Zelvanto-1') => grant({ grant_type: 'password', username, password })

  return {
    url,
    call,
    grant,
    logIn,
    /** The usual headers of a person's requests. */
    async headersOf(username: string) {
      return { authorization: `Bearer ${(await logIn(username)).access_token}`, company: '11' }
    },
    reset: (over: object) => call('/sandbox/reset', { method: 'POST', json: over }),
    faults: (json: object[]) => call('/sandbox/faults', { method: 'PUT', json }),
    state: async (): Promise<State> => (await call('/sandbox/state')).json(),
  }
}

export const lucia = 'lucia@brisaluz.example'
