import { expect, test } from 'vitest'
import { until } from '../../../test/api'
import { expiredToken, startSession } from '../../../test/session'
import { globalConfig } from '../config/global'
import { keyValues, saveJSONInLocalStorage } from '../storage'
import { apiProvider } from './api_provider'
import { refreshToken } from './older_refusals'
import { App } from './older_requests'

const { network } = globalConfig

test('bodies, headers and answers travel as the API expects them', async () => {
  const { requests } = startSession(({ path }) => ({ status: path === '/api/204' ? 204 : 200 }))
  const body = { amount: 12.5, taxes: [{ rate: 21 }, { rate: 10 }], tags: ['a b', 'c&d'], report: { id: null } }
  const form = new FormData()
  form.set('ticket', new Blob(['picture']), 'a.jpg')

  await expect(App.cargarAjax('POST', '/api/204', body, { company: 3 })).resolves.toBeUndefined()
  const named = { 'Content-Type': 'multipart/form-data' }
  await expect(App.cargarAjax('POST', '/api/200', form, named)).rejects.toMatchObject({
    statusText: 'parsererror',
  })

  const [posted, multipart] = requests
  expect(decodeURIComponent(posted?.body ?? '')).toBe(
    'amount=12.5&taxes[0][rate]=21&taxes[1][rate]=10&tags[]=a b&tags[]=c&d&report[id]='.replace('a b', 'a+b'),
  )
  expect(posted?.headers).toMatchObject({ Authorization: 'Bearer old', AppVersion: '1.0.176', company: '3' })
  expect(posted?.headers.Accept).toMatch(/^application\/json/)
  expect(posted?.headers['Content-Type']).toContain('application/x-www-form-urlencoded')
  expect(multipart?.headers['Content-Type']).toContain('multipart/form-data; boundary=')
})

test('the action parked last runs again after one refresh', async () => {
  const session = startSession()

  session.park('deleteReport', 1)
  const first = App.cargarAjax('DELETE', '/api/reports/1')
  session.park('deleteReport', 2)
  const second = App.cargarAjax('DELETE', '/api/reports/2')
  await expect(Promise.allSettled([first, second])).resolves.toMatchObject([
    { reason: { status: 401 } },
    { reason: { status: 401 } },
  ])

  await until(() => session.repeat.mock.calls.length > 0)
  expect(session.repeat.mock.calls).toEqual([[{ name: 'deleteReport', params: [2] }]])
  expect(session.home).not.toHaveBeenCalled()
  const [refresh, ...more] = session.requests.filter(({ path }) => path === '/oauth/token')
  expect(more).toEqual([])
  expect(refresh?.headers.Authorization).toBe('Bearer old')
  expect(refresh?.body).toContain('grant_type=refresh_token')
})

test('an action that new tokens do not help ends with a message instead of running for ever', async () => {
  const session = startSession((request) => {
    return request.path === '/oauth/token' ? expiredToken(request) : { status: 401 }
  })
  const save = () => {
    session.park('saveProfile')
    App.cargarAjax('PUT', '/api/me').catch(() => {})
  }
  session.repeat.mockImplementation(save)

  save()

  await until(() => session.showRequestError.mock.calls.length > 0)
  expect(session.requests.map(({ path }) => path)).toEqual(['/api/me', '/oauth/token', '/api/me'])
  expect(session.hideLoader).toHaveBeenCalled()
  expect(session.parked()).toEqual({})
  expect(session.logout).not.toHaveBeenCalled()
})

test.each(['while', 'after'])(
  'an action refused %s the newer layer refreshes runs once with the new token',
  async (moment) => {
    let isRefused = false
    const session = startSession(async (request) => {
      const isTime = () => (moment === 'while' ? network.refreshing_token : keyValues.getItem('token') === 'new')
      if (request.method === 'PUT') await until(isTime)
      if (request.path === '/oauth/token' && moment === 'while') await until(() => isRefused)
      return expiredToken(request)
    })

    session.park('saveReport', 5, moment)
    const older = App.cargarAjax('PUT', '/api/reports/5')
    const newer = apiProvider.sendRequest('GET', '/api/me')
    await expect(older).rejects.toMatchObject({ status: 401 })
    isRefused = true

    await expect(newer).resolves.toMatchObject({ status: 'ok' })
    await until(() => session.repeat.mock.calls.length > 0)
    expect(session.repeat).toHaveBeenCalledTimes(1)
    expect(session.requests.filter(({ path }) => path === '/oauth/token')).toHaveLength(1)
  },
)

test('an action of the newer layer is not run a second time by a refresh of the older one', async () => {
  const session = startSession(async (request) => {
    if (request.path === '/oauth/token') await until(() => session.requests.length === 3)
    return expiredToken(request)
  })

  App.cargarAjax('GET', '/api/cost-centers').catch(() => {})
  await until(() => network.refreshing_token)
  session.park('saveAdvancePayment', null, 'home')
  await apiProvider.sendRequest('POST', '/api/advance-payments')
  await until(() => !network.refreshing_token)
  await new Promise((resolve) => setTimeout(resolve, 50))

  expect(session.repeat).not.toHaveBeenCalled()
  expect(session.home).not.toHaveBeenCalled()
  expect(session.requests.filter(({ path }) => path === '/api/advance-payments')).toHaveLength(2)
})

test.each([
  [{ errors: { code: 'VALIDATION_ERROR' } }, 'lang-non-validated-user', false],
  [{ errors: { error: 'INACTIVE_USER_LOGIN' } }, 'lang-inactive-user', false],
  [{ message: 'This action is unauthorized.' }, 'lang-unauthorized', false],
  ['<html>', 'lang-error-session-expired', true],
])('a 403 with %j forgets the action and shows %s; it ends the session: %s', async (body, text, endsSession) => {
  const session = startSession(() => ({ status: 403, body }))
  session.park('deleteTicket', 'abc')

  await expect(App.cargarAjax('DELETE', '/api/expenses/abc')).rejects.toMatchObject({ status: 403 })

  expect(session.parked()).toEqual({})
  expect(session.showRequestError.mock.calls.map(([, shown]) => shown)).toEqual([text])
  expect(session.logout).toHaveBeenCalledTimes(endsSession ? 1 : 0)
  expect(keyValues.getItem('token')).toBe(endsSession ? null : 'old')
})

test('a 401 during a synchronization starts no refresh', async () => {
  const session = startSession()
  network.auto_refresh = false

  await expect(App.cargarAjax('GET', '/api/workflows')).rejects.toMatchObject({ status: 401 })

  expect(session.requests).toHaveLength(1)
})

test.each([401, 403])("another service's %i leaves the session and the screen alone", async (status) => {
  const session = startSession(() => ({ status }))

  const address = `${location.origin}/api/elsewhere`
  await expect(App.loadExternalAjax('GET', address)).rejects.toMatchObject({ status })

  expect(session.requests).toHaveLength(1)
  expect(session.requests[0]?.headers).not.toHaveProperty('Authorization')
  expect(session.logout).not.toHaveBeenCalled()
  expect(session.home).not.toHaveBeenCalled()
})

test('a picture asked for with an expired token arrives, and the screen stays', async () => {
  const session = startSession()

  const picture = await App.downloadFile('/api/pictures/a.jpg')

  expect(await picture.text()).toContain('/api/pictures/a.jpg')
  expect(session.home).not.toHaveBeenCalled()
})

test('a picture that the user may not see leaves them logged in', async () => {
  const session = startSession(() => ({ status: 403, body: { message: 'This action is unauthorized.' } }))

  await expect(App.downloadFile('/api/pictures/a.jpg')).rejects.toMatchObject({ status: 403 })

  expect(session.showRequestError).toHaveBeenCalledWith('lang-error', 'lang-unauthorized')
  expect(session.logout).not.toHaveBeenCalled()
})

test.each([
  ['older', () => App.cargarAjax('GET', '/api/list', {})],
  ['newer', () => apiProvider.sendRequest('GET', '/api/list', {}, {})],
])('a question with an empty record goes out over the %s layer', async (_, ask) => {
  startSession(() => ({ body: { status: 'ok' } }))

  await expect(ask()).resolves.toEqual({ status: 'ok' })
})

test('home opens after a refresh when no action is parked', async () => {
  const session = startSession()

  await expect(App.cargarAjax('GET', '/api/me')).rejects.toMatchObject({ status: 401 })

  await until(() => session.home.mock.calls.length > 0)
  expect(session.repeat).not.toHaveBeenCalled()
})

test('the download of a report runs again when its caller has asked for new tokens', async () => {
  const session = startSession()
  saveJSONInLocalStorage({ active_company: 3, companies: [{ id: 3 }] }, 'current_user')
  session.park('downloadReport', 'abc')

  await expect(App.downloadFile2('/api/reports/pdf/abc', {})).rejects.toMatchObject({ status: 401 })
  await refreshToken()

  expect(session.repeat.mock.calls).toEqual([[{ name: 'downloadReport', params: ['abc'] }]])
  expect(session.requests[0]?.headers).toMatchObject({ Authorization: 'Bearer old', company: '3' })
  expect(session.requests[0]?.headers).not.toHaveProperty('AppVersion')
})
