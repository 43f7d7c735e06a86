import { expect, test, vi } from 'vitest'
import { type Api, type Received, until } from '../../test/api'
import { startSession } from '../../test/session'
import { crashReporter } from '../platform/crash_reporter'
import { globalConfig } from './config/global'
import { logError, logEvent } from './logging'
import { apiProvider } from './requests/api_provider'
import { keyValues, saveJSONInLocalStorage } from './storage'

const secrets = [
  'access-secret',
  'refresh-secret',
  'client-secret',
  'pa55word',
  'ana@example.com',
  'query-secret',
  'business-secret',
]
const body = { client_secret: 'client-secret', password: 'pa55word', username: 'ana@example.com' }
const address = '/api/auth?key=query-secret'

function startSecretSession(api: Api) {
  const session = startSession(api)
  keyValues.setItem('token', 'access-secret')
  keyValues.setItem('refresh_token', 'refresh-secret')
  saveJSONInLocalStorage({ client_id: '1', secret_id: 'client-secret' }, 'login_info')
  return session
}

async function crashReport(requests: Received[]) {
  const report = await until(() => requests.find(({ path }) => path === '/sandbox/crash-reports'))
  for (const secret of secrets) expect(report.body).not.toContain(secret)
  const { message, log, keys } = JSON.parse(report.body)
  return { message, keys, failure: JSON.parse(log[0]) }
}

test.each<[string, () => Promise<unknown>, object]>([
  ['a request', () => apiProvider.sendRequest('POST', address, {}, body), { method: 'POST', path: '/api/auth' }],
  [
    'a request to a card platform',
    () => apiProvider.sendRequest('GET', '/api/zel-card/business/business-secret/actions/get-business-balance'),
    { path: '/api/zel-card/business/.../actions/get-business-balance' },
  ],
  ['a refused sign-on', () => Promise.reject({ status: 422, code: 'SSO_ERROR', config: body }), { code: 'SSO_ERROR' }],
  ['an answer', () => Promise.reject({ status: 422, message: 'Casa Lucio, pa55word' }), {}],
])('the crash report of a failure of %s holds no secret', async (_, send, known) => {
  const { requests } = startSecretSession(() => ({ status: 422, body: { echo: secrets } }))

  await send().then(
    () => {},
    (failure) => logError(failure, 'LOGIN_ERROR'),
  )

  const { message, keys, failure } = await crashReport(requests)
  expect(message).toBe('LOGIN_ERROR')
  expect(keys).toMatchObject({ emitter: 'LOGIN_ERROR', user: 'Unknown user' })
  expect(failure).toMatchObject({ status: 422, ...known })
})

test('a refresh that fails is reported without a secret', async () => {
  const { requests } = startSecretSession(({ path }) => ({ status: path === '/oauth/token' ? 400 : 401 }))

  await apiProvider.sendRequest('GET', '/api/me').catch(() => {})

  const { failure } = await crashReport(requests)
  expect(failure).toMatchObject({ status: 400, path: '/oauth/token' })
})

test('an error reaches the report with its message, and a report that fails harms nobody', async () => {
  const { requests } = startSession(() => ({}))
  saveJSONInLocalStorage({ id: 4, email: 'ana@example.com' }, 'current_user')
  logError(new TypeError('x is not a function'))
  const report = await until(() => requests[0])
  expect(JSON.parse(report.body)).toMatchObject({ user: 'ana@example.com', keys: { user: 'ana@example.com' } })
  expect(report.body).toContain('x is not a function')

  vi.spyOn(crashReporter, 'recordError').mockImplementation(() => {
    throw new Error('The reporter is gone')
  })
  expect(() => logError('again')).not.toThrow()
})

test('statistics name the plan, and only the productive environment sends them', async () => {
  const { requests } = startSession(() => ({}))
  const companies = [
    { id: 1, license_id: 1 },
    { id: 2, license_id: 3 },
  ]
  saveJSONInLocalStorage({ id: 4, active_company: 2, companies }, 'current_user')
  const { mode } = globalConfig

  globalConfig.initialMode = 'pre'
  logEvent('vistas', 'home', {})
  globalConfig.initialMode = mode
  logEvent('vistas', 'login', {})
  // A login names it after its host.
  globalConfig.mode = 'spain'
  logEvent('vistas', 'home', { vista: 'home', app_version: '1' })
  globalConfig.mode = mode

  await until(() => requests.length === 2)
  expect(requests.map((request) => JSON.parse(request.body))).toMatchObject([
    { screen: 'login', user: '4', params: { tipo_licencia: 'unknown', app_version: globalConfig.app_version } },
    { screen: 'home', user: '4', params: { tipo_licencia: 'Corporate', app_version: '1', vista: 'home' } },
  ])
})
