import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import { openPhone, type Phone } from './app'
import { goHome, homeShows, loginShows, openFromMenu, openMenu, tap } from './log_in'
import { comeToFront, push } from './messages'
import { goHomeAndWait, waiting } from './own_expenses'
import { atRest, pressBack } from './waits'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
})
beforeEach(() => goHome(phone, 'lucia'))
afterAll(() => phone.close())

const message = (more: object = {}) => ({
  id: 2000,
  user_id: 101,
  notification_type: 0,
  notification_level: 0,
  notification_icon: 'icon-bell',
  title: 'Informe aprobado',
  body: 'Marcos Vidal lo ha aprobado.',
  created_at: new Date().toISOString().slice(0, 19).replace('T', ' '),
  read: false,
  ...more,
})

const badge = () => phone.page.locator('#notifications-badge-side-menu')
const openNotifications = async () => {
  await openFromMenu(phone.page, 'push_notifications')
}
const row = (title: string) => phone.page.locator('.data-contenido.current').getByRole('button', { name: title })

test('a message on the screen is counted; the list that shows it empties the count, and what is deleted stays away', async () => {
  await expect.poll(() => badge().textContent()).toBe('8')
  await push(phone.page, message({ user_id: 102, id: 2001 }))
  await push(phone.page, message())
  await expect.poll(() => badge().textContent()).toBe('9')
  await openNotifications()
  await row('Informe aprobado').waitFor()
  await expect.poll(() => badge().getAttribute('class')).toContain('display-n')

  // So soon after a touch, a click is its echo.
  await phone.page.waitForTimeout(600)
  await phone.page.locator('.js-delete-push-notification[data-id="968"]').dispatchEvent('click')
  await tap(phone.page, 'Aceptar')
  await phone.page.getByText('eliminada').waitFor()
  await expect.poll(() => phone.page.locator('#push_notification_968').count()).toBe(0)
  await openMenu(phone.page)
  await tap(phone.page, 'Sincronizar')
  await expect
    .poll(async () => (await phone.sandbox.state()).notifications.some(({ id }: { id: number }) => id === 968))
    .toBe(false)
  await expect.poll(() => phone.page.locator('#push_notification_968').count()).toBe(0)
})

test('a tapped message leads on when the app comes back, once, and only whom it was meant for', async () => {
  await push(phone.page, message({ user_id: 102 }), true)
  await comeToFront(phone.page)
  await atRest(phone.page)
  expect(await row('Informe rechazado').count()).toBe(0)

  await push(phone.page, message(), true)
  await comeToFront(phone.page)
  await row('Informe rechazado').waitFor()
  await pressBack(phone.page)
  await phone.page.locator('.data-contenido.current #list_of_tickets').waitFor()
  await comeToFront(phone.page)
  await atRest(phone.page)
  expect(await row('Informe rechazado').count()).toBe(0)
})

test('an app that a tapped message has started opens what it is about', async () => {
  const { notifications } = await phone.sandbox.state()
  const card = notifications.find(({ notification_type }: { notification_type: number }) => notification_type === 6)
  await phone.restart(`/?push=${encodeURIComponent(JSON.stringify(card))}`)
  await phone.page.locator('.data-contenido.current .tile').first().waitFor()
})

/** The states of the phone that the service has heard of. */
const told = async () =>
  (await phone.sandbox.requests())
    .filter(({ path }) => path.startsWith('/api/devices'))
    .map(({ method, body }) => [method, body.device_state])

test('who is about to log out and stays goes on getting messages', async () => {
  await goHomeAndWait(phone, 'lucia', { expenses: [waiting('lucia', 'Taxi nocturno')] })
  await openFromMenu(phone.page, 'profile')
  await tap(phone.page, 'Cerrar sesión')
  await tap(phone.page, 'Cancelar')
  await expect
    .poll(async () => (await told()).slice(-2))
    .toEqual([
      ['PATCH', 2],
      ['PUT', 1],
    ])
})

test('the service learns once of a phone, and when its user leaves', async () => {
  await openMenu(phone.page)
  await tap(phone.page, 'Sincronizar')
  await expect
    .poll(async () => (await phone.sandbox.requests()).filter(({ path }) => path === '/api/expenses').length)
    .toBe(2)
  await homeShows(phone.page)
  await openFromMenu(phone.page, 'profile')
  // Nobody's messages may reach a phone that shows somebody else's data; it never comes to that.
  await phone.sandbox.faults([{ path: '/api/auth/delegatedLogin', status: 500 }])
  await tap(phone.page, 'Iniciar sesión')
  await expect.poll(told).toEqual([
    ['POST', 1],
    ['PATCH', 3],
    ['PUT', 1],
  ])
  await tap(phone.page, 'Cerrar sesión')
  await loginShows(phone.page)
  await expect.poll(async () => (await told()).at(-1)).toEqual(['PATCH', 2])
})

test('no message follows who logs out right after a start, also when their token has expired', async () => {
  const states = async () => {
    const { devices }: State = await phone.sandbox.state()
    return devices.map(({ device_state }) => device_state)
  }
  await expect.poll(states).toEqual([1])
  await homeShows(await phone.restart())
  await phone.sandbox.faults([{ path: '/api/devices/*', status: 401, times: 1 }])
  await openFromMenu(phone.page, 'profile')
  await tap(phone.page, 'Cerrar sesión')
  await loginShows(phone.page)
  expect(await states()).toEqual([2])
})
