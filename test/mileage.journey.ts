import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import { openPhone, type Phone } from './app'
import { goHome, homeShows } from './log_in'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'lucia')
})
afterAll(() => phone.close())

/** The next start synchronizes. */
const outOfDate = { path: '/api/me/lastSync', status: 200, body: { status: 'ok', data: { is_sync: false } } }
const toService = /\/api\//

const drives = async () => {
  const { expenses }: State = await phone.sandbox.state()
  return expenses.filter(({ comments }) => comments?.startsWith('Recogida de planos'))
}

test('a drive that is recorded without a network, and sent with an answer that is lost, is there once', async () => {
  const { page } = phone
  await phone.context.route(toService, (route) => route.abort('internetdisconnected'))
  await page.locator('[data-footer="add"] .add-button').tap()
  await page.locator('#button-create-kilometres').tap()
  await page.getByText('Seleccionar trayecto').tap()
  await page.getByText('Trayectos habituales').tap()
  await page.getByText('Oficina - Sagunto').tap()
  await page.getByRole('checkbox').tap()
  await page.locator('[name="comments"]').fill('Recogida de planos')
  await page.locator('[data-ruta="saveKilometres"]').last().tap()
  const row = page.locator('[data-ruta="kilometres"]', { hasText: 'Oficina - Sagunto' })
  await row.waitFor()
  expect(await drives()).toEqual([])

  await phone.context.unrouteAll()
  await phone.sandbox.faults([outOfDate, { method: 'POST', path: '/api/expenses*', drop: 'after', times: 1 }])
  await homeShows(await phone.restart())
  await phone.sandbox.faults([outOfDate])
  await homeShows(await phone.restart())
  const stored = { usual_route_id: '852', origin: 'Valencia', is_round_trip: true, distance: 59, amount: 15.34 }
  await expect.poll(drives).toMatchObject([stored])
  // What is changed meanwhile goes up with the next one.
  await phone.inStore(({ inTurnToSend }) => inTurnToSend(async () => {}), undefined)

  await phone.page.locator('[data-ruta="kilometres"]', { hasText: 'Oficina - Sagunto' }).tap()
  await phone.page.locator('[name="comments"]').fill('Recogida de planos con Marcos')
  await phone.page.locator('[data-ruta="saveKilometres"]').last().tap()
  await expect.poll(drives).toMatchObject([{ ...stored, comments: 'Recogida de planos con Marcos' }])
})
