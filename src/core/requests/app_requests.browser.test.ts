import { expect, test } from 'vitest'
import { startSession } from '../../../test/session'
import { keyValues, saveJSONInLocalStorage } from '../storage'
import { App } from './app_requests'
import { askExtractionService } from './extraction_service'

test('a record travels as form fields, and again when its token has expired', async () => {
  const { requests } = startSession()
  const body = { amount: 12.5, taxes: [{ rate: 21 }, { rate: 10 }], tags: ['a b', 'c&d'], report: { id: null } }

  await expect(App.cargarAjax('POST', '/api/reports', body, { company: 3 })).resolves.toMatchObject({ status: 'ok' })

  const sent = requests.filter(({ path }) => path === '/api/reports')
  expect(sent.map(({ headers }) => headers.Authorization)).toEqual(['Bearer old', 'Bearer new'])
  for (const { body, headers } of sent) {
    expect(decodeURIComponent(body)).toBe(
      'amount=12.5&taxes[0][rate]=21&taxes[1][rate]=10&tags[]=a+b&tags[]=c&d&report[id]=',
    )
    expect(headers).toMatchObject({ AppVersion: '1.0.176', company: '3' })
    expect(headers['Content-Type']).toContain('application/x-www-form-urlencoded')
  }
})

test.each([
  [{ errors: { code: 'VALIDATION_ERROR' } }, 'lang-non-validated-user', false],
  [{ errors: { error: 'INACTIVE_USER_LOGIN' } }, 'lang-inactive-user', false],
  [{ message: 'This action is unauthorized.' }, 'lang-unauthorized', false],
  ['<html>', 'lang-error-session-expired', true],
])('a 403 with %j shows %s; it ends the session: %s', async (body, text, endsSession) => {
  const session = startSession(() => ({ status: 403, body }))

  const refused = { status: 403, isTold: true }
  await expect(App.cargarAjax('DELETE', '/api/reports/abc')).rejects.toMatchObject(refused)

  expect(session.showRequestError.mock.calls.map(([, shown]) => shown)).toEqual([text])
  expect(session.logout).toHaveBeenCalledTimes(endsSession ? 1 : 0)
  expect(keyValues.getItem('token')).toBe(endsSession ? null : 'old')
})

test.each([401, 403])("another service's %i leaves the session and the screen alone", async (status) => {
  const session = startSession(() => ({ status }))

  const address = `${location.origin}/api/elsewhere`
  await expect(App.loadExternalAjax('GET', address)).rejects.toMatchObject({ status })

  expect(session.requests).toHaveLength(1)
  expect(session.requests[0]?.headers).not.toHaveProperty('Authorization')
  expect(session.logout).not.toHaveBeenCalled()
})

test('a token of a year to come, from when the clock was wrong, makes way for one that the extraction service takes', async () => {
  startSession(({ path, headers }) => {
    if (path.includes('/dextano/auth')) return { body: { status: 'ok', data: { access_token: 'good' } } }
    return headers.Authorization === 'Bearer good' ? { body: { resource: 'a.pdf' } } : { status: 401 }
  })
  saveJSONInLocalStorage({ access_token: 'old', timestamp: Date.now() / 1000 + 4e7 }, 'dextano_attachment_token')
  const upload = askExtractionService('dextano_attachment_token', 'POST', 'dextanoUploadFile', new FormData())
  await expect(upload).resolves.toEqual({ resource: 'a.pdf' })
})

test('files are asked for once more with a new token, a report in the name of its company', async () => {
  const { requests } = startSession()
  saveJSONInLocalStorage({ active_company: 3, companies: [{ id: 3 }] }, 'current_user')

  const files = [await App.downloadFile('/api/pictures/a.jpg'), await App.downloadFile2('/api/reports/pdf/abc', {})]

  expect(await files[0]?.text()).toContain('/api/pictures/a.jpg')
  expect(await files[1]?.text()).toContain('/api/reports/pdf/abc')
  expect(requests.at(-1)?.headers).toMatchObject({ Authorization: 'Bearer new', company: '3' })
})
