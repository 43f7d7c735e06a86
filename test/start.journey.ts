import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { Fault } from '../sandbox/faults.ts'
import type { State } from '../sandbox/state'
import type { Report } from '../src/core/records/report'
import type { User } from '../src/core/records/user'
import { openPhone, type Phone } from './app'
import { act } from './desk'
import { goHome, homeShows, loginShows, tap } from './log_in'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'lucia')
})
afterEach(() => phone.sandbox.faults([]))
afterAll(() => phone.close())

const says = (text: string | RegExp) => phone.page.getByText(text).first().waitFor()
const path = '/api/me/lastSync'

test.each<[string, Fault, string]>([
  ['nobody answers', { path: '*', drop: 'before' }, 'Toca «Sincronizar» en el menú lateral'],
  ['the service is broken', { path: '*', status: 503 }, 'Toca «Sincronizar» en el menú lateral'],
  ['the service refuses to say what is new', { path, status: 403 }, 'Acción no autorizada'],
  ['it takes no token for it', { path, status: 401, body: {} }, 'Toca «Sincronizar» en el menú lateral'],
])('home opens although %s', async (_what, fault, message) => {
  await phone.sandbox.faults([fault])
  await phone.restart()
  await says(message)
  await homeShows(phone.page)
})

test('home opens behind a link that leads nowhere, and the next start brings what has changed before it', async () => {
  const { reports }: State = await phone.sandbox.state()
  const { _id } = reports.find(
    ({ user_id, status_id, workflow_id }) => user_id === 101 && status_id === 1 && workflow_id === 1,
  )!
  await act(phone, 'marcos', `/api/reports/${_id}`, 'Rechazar', 'Falta un recibo')
  await homeShows(await phone.restart(`/?link=${encodeURIComponent('zelvantoapp://nowhere/1')}`))
  await homeShows(await phone.restart())
  const stored = await phone.inStore(({ files }) => files.readJSONFromFile<Report[]>('reports'), undefined)
  expect(stored.find((report) => report._id === _id)).toMatchObject({ status_id: 3 })
})

test('a phone that has lost its expenses offers to fetch them, also once the service is back', async () => {
  await phone.inStore(({ files }) => files.deleteLocalImage(`${files.getFileName('tickets')}.json`), undefined)
  await phone.sandbox.faults([{ path: '*', drop: 'before' }])
  await phone.restart()
  await tap(phone.page, 'Aceptar')
  await tap(phone.page, 'Sincronizar')
  await phone.page.locator('.mensaje').getByText('Error').waitFor()

  await phone.sandbox.faults([])
  await tap(phone.page, 'Sincronizar')
  await phone.page.locator('.ticket-datos').first().waitFor()
})

test('a phone that keeps the app from its storage is told what to do, and loses nothing', async () => {
  const page = await phone.context.newPage()
  await page.addInitScript(() => {
    IDBFactory.prototype.open = () => {
      throw new Error('Storage is closed')
    }
  })
  await page.goto(phone.url)
  await page.getByText(/permiso para acceder al almacenamiento/).waitFor()
  await page.close()
  await homeShows(await phone.restart())
})

test('new terms have to be accepted at the login', async () => {
  await phone.inStore(({ keyValues, saved }) => {
    const user: User = JSON.parse(keyValues.getItem('current_user') ?? '')
    keyValues.setItem('current_user', JSON.stringify({ ...user, tyc_checked: 0 }))
    return saved()
  }, undefined)
  await loginShows(await phone.restart())
  expect(await phone.inStore(({ keyValues }) => keyValues.getItem('token'), undefined)).toBe(null)
})
