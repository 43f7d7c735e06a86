import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import { openPhone, type Phone } from './app'
import { goHome, homeShows, logIn, loginShows, openFromMenu, tap } from './log_in'
import { hold, pressBack } from './waits'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
})
beforeEach(() => goHome(phone, 'lucia'))
afterAll(() => phone.close())

const page = () => phone.page.locator('.data-contenido.current')
const movement = (name: string) => page().getByRole('checkbox', { name })

/** What the list on display was asked for, beside what it always is. */
async function asked() {
  const requests = await phone.sandbox.requests()
  const { cards, status, description } = requests.findLast(({ path }) => path === '/api/movements').query
  return { cards, status, description }
}

test('card and filter stay until their user changes them, or leaves', async () => {
  await openFromMenu(phone.page, 'conciliationMovements')
  await movement('MESON EL FARO').waitFor()
  expect(await asked()).toEqual({ cards: '401', status: '0' })

  await tap(phone.page, 'Filtros')
  await phone.page.getByRole('radio', { name: 'Pendiente' }).tap()
  await phone.page.getByLabel('Descripción').fill(' parking & más ')
  await phone.page.locator('.page-in-page .button').tap()
  await page().getByText('No hay movimientos').waitFor()
  const filter = { status: '0,1,2,3', description: 'parking & más' }
  expect(await asked()).toEqual({ cards: '401', ...filter })

  const card = page().getByLabel('Tarjeta')
  await phone.sandbox.faults([{ path: '/api/movements', status: 500, times: 1 }])
  await card.selectOption('402')
  // What can't be had isn't chosen, nor what its user doesn't wait for.
  await expect.poll(() => card.inputValue()).toBe('401')
  const answer = await hold(phone, { path: '/api/movements' })
  await card.selectOption('402')
  await answer.asked()
  await pressBack(phone.page)
  await answer.letGo()
  await expect.poll(() => card.inputValue()).toBe('401')
  await card.selectOption('402')
  await expect.poll(asked).toEqual({ cards: '402', ...filter })
  await expect.poll(() => phone.inStore(({ keyValues }) => keyValues.getItem('selectedCard'), undefined)).toBe('402')

  await phone.restart()
  await homeShows(phone.page)
  await openFromMenu(phone.page, 'conciliationMovements')
  await tap(phone.page, 'Quitar los filtros')
  await expect.poll(asked).toEqual({ cards: '402' })

  await openFromMenu(phone.page, 'profile')
  await tap(phone.page, 'Cerrar sesión')
  await loginShows(phone.page)
  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)
  await openFromMenu(phone.page, 'conciliationMovements')
  await movement('MESON EL FARO').waitFor()
  expect(await asked()).toEqual({ cards: '401', status: '0' })
})

test('of the proposed pairs none takes what another has, and what is left can still be reconciled', async () => {
  const before: State = await phone.sandbox.state()
  await openFromMenu(phone.page, 'conciliationMovements')
  await movement('MESON EL FARO').waitFor()
  await tap(phone.page, 'Conciliación automática')
  const reconcile = phone.page.getByRole('button', { name: 'Conciliar', exact: true })
  await page().getByRole('checkbox').first().waitFor()
  expect(await reconcile.isDisabled()).toBe(true)
  await tap(phone.page, 'Seleccionar todo')
  await phone.page.getByRole('button', { name: 'Deseleccionar todo' }).waitFor()
  const chosen = await page().getByRole('checkbox', { checked: true }).count()
  expect(await page().getByRole('checkbox', { checked: false, disabled: false }).count()).toBe(0)
  await reconcile.tap()

  await movement('MESON EL FARO').waitFor()
  const { movements, reconciliations }: State = await phone.sandbox.state()
  expect(reconciliations.length).toBe(before.reconciliations.length + chosen)
  const used = reconciliations.flatMap(({ expense_ids, movement_ids }) => [...expense_ids, ...movement_ids])
  expect(new Set(used).size).toBe(used.length)
  const open = movements.filter((one) => one.card_id === 401 && one.conciliation_status === 0)
  await expect.poll(() => page().getByRole('checkbox').count()).toBe(open.length)
})
