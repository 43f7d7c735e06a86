import { beforeAll, type Mock, vi } from 'vitest'
import { globalConfig } from '../src/core/config/global'
import { sessionSockets as sockets } from '../src/core/requests/session_sockets'
import { keyValues, loadKeyValues, saved } from '../src/core/storage'
import { type Api, type Received, type Reply, serveApi } from './api'

// biome-ignore lint/suspicious/noExplicitAny: stands for functions of many kinds
type Recorder = Mock<(...args: any[]) => any>

/** What the requests have asked of the session and the screens, by the sockets' names. */
export interface Session {
  requests: Received[]
  logout: Recorder
  delegatedLogout: Recorder
  showRequestError: Recorder
  hideLoader: Recorder
  openTabBrowser: Recorder
}

// A refresh looks at what the device holds: nothing of the test files before.
beforeAll(async () => {
  await loadKeyValues()
  for (const key of keyValues.keys()) keyValues.removeItem(key)
  await saved()
})

/** A logged-in user on the home screen, whose access token "old" has expired; the API wants "new". */
export function startSession(api: Api = expiredToken): Session {
  for (const key of keyValues.keys()) keyValues.removeItem(key)
  keyValues.setItem('token', 'old')
  keyValues.setItem('refresh_token', 'old-refresh')
  globalConfig.templates.current = 'home'

  const session: Session = {
    requests: serveApi(api),
    logout: vi.fn((_animation, done) => done?.()),
    delegatedLogout: vi.fn(async () => {}),
    showRequestError: vi.fn(),
    hideLoader: vi.fn(),
    openTabBrowser: vi.fn(async () => {}),
  }
  sockets.isOutside.plug(() => false)
  sockets.logout.plug(session.logout)
  sockets.delegatedLogout.plug(session.delegatedLogout)
  sockets.showRequestError.plug(session.showRequestError)
  sockets.hideLoader.plug(session.hideLoader)
  sockets.openTabBrowser.plug(session.openTabBrowser)
  return session
}

/** An API that refuses every token but "new", and hands that out. */
export const expiredToken: Api = ({ path, headers }): Reply => {
  if (path.endsWith('/oauth/token')) return { body: { access_token: 'new', refresh_token: 'new-refresh' } }
  if (headers.Authorization !== 'Bearer new') return { status: 401, body: { message: 'Unauthenticated.' } }
  return { body: { status: 'ok', data: path } }
}
