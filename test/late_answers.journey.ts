import { afterAll, beforeAll, expect, test } from 'vitest'
import { openPhone, type Phone } from './app'
import { goHome, homeShows, tap } from './log_in'
import { comeToFront, push } from './messages'
import { openReports } from './report_steps'
import { atRest, hold, pressBack } from './waits'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'lucia')
})
afterAll(() => phone.close())

const shown = (selector: string, hasText?: string) =>
  phone.page.locator(`.data-contenido.current ${selector}`, { hasText })

test('who types the next expense while the last one is being deleted keeps what they type', async () => {
  const { page } = phone
  await shown('[data-ruta="detail"]').first().tap()
  await shown('input[name="name"]').waitFor()
  await page.locator('.delete-ticket:visible').tap()
  const answer = await hold(phone, { method: 'DELETE', path: '/api/expenses/*' })
  await page.locator('[data-ruta="deleteTicket"]:visible').tap()
  await answer.asked()
  await pressBack(page)
  await homeShows(page)
  await tap(page, 'Añadir')
  await tap(page, 'Añadir manualmente')
  await shown('.tile', 'Aparcamiento').tap()
  await shown('input[name="name"]').fill('Typed meanwhile')
  await answer.letGo()
  await page.getByText('Ticket eliminado.').waitFor()
  await atRest(page)
  expect(await shown('input[name="name"]').inputValue()).toBe('Typed meanwhile')
})

test('a message that asks for a synchronization takes nothing from the form that is being filled', async () => {
  const { page } = phone
  const synchronized = page.waitForResponse(/usual-routes/)
  const notification = { _id: 'sync', id: 3001, user_id: 101, notification_type: 4, title: '', body: '', data: {} }
  await push(page, notification, true)
  await comeToFront(page)
  await synchronized
  await page.locator('.overlay-loader.visibility-h').waitFor({ state: 'attached' })
  await atRest(page)
  expect(await shown('input[name="name"]').inputValue()).toBe('Typed meanwhile')
})

test('whoever goes back to the report while an expense is being deleted sees it leave the list', async () => {
  const answer = await hold(phone, { method: 'DELETE', path: '/api/expenses/*' })
  const page = await phone.restart()
  await homeShows(page)
  await openReports(page)
  await shown('[data-ruta="report_detail"]').first().tap()
  const row = shown('.report-expenses [data-ruta="detail"]').first()
  const id = await row.getAttribute('data-id')
  await row.tap()
  await shown('.delete-ticket:not(.swipe-button)').tap()
  await page.locator('[data-ruta="deleteTicket"]:visible').tap()
  await answer.asked()
  await pressBack(page)
  const deleted = shown(`.report-expenses .ticket-datos[data-id="${id}"]`)
  await deleted.waitFor()
  await answer.letGo()
  await deleted.waitFor({ state: 'detached' })
  await row.waitFor()
})

test('whoever goes back while a new expense is on its way finds it at home', async () => {
  const page = await phone.restart()
  await homeShows(page)
  await tap(page, 'Añadir')
  await tap(page, 'Añadir manualmente')
  await shown('.tile', 'Aparcamiento').tap()
  await shown('input[name="name"]').fill('On its way')
  await shown('input[name="amount"]').fill('12.5')
  const answer = await hold(phone, { method: 'POST', path: '/api/expenses' })
  await shown('[data-ruta="saveTicket"]').tap()
  await page.locator('.save-ticket-no-check-taxes').tap()
  await answer.asked()
  await pressBack(page)
  await shown('[data-ruta="detail"]', 'On its way').waitFor()
  await answer.letGo()
})
