import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import { openPhone, type Phone } from './app'
import { act } from './desk'
import { goHome, homeShows, tap } from './log_in'
import { goBack } from './report_steps'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ deviceScaleFactor: 1 })
  await goHome(phone, 'lucia')
})
afterAll(() => phone.close())

const page = () => phone.page.locator('.data-contenido.current')
const row = (name: string) => page().locator('[data-ruta="advance_payment_detail"]').filter({ hasText: name })
const showsStatus = (status: string) => page().locator('.dropdown-head', { hasText: status }).waitFor()

async function openAdvances(): Promise<void> {
  await phone.page.locator('.open-aside:visible').first().tap()
  await phone.page.locator('.menu-aside [data-ruta="advance_payments_screen"]').tap()
  await page().locator('[data-ruta="advance_payment_detail"]').first().waitFor()
}

const advance = async (id: string) =>
  ((await phone.sandbox.state()) as State).advance_payments.find(({ _id }) => _id === id)!

test('an advance is asked for once, also when its answer is lost', async () => {
  await openAdvances()
  await row('Bilbao').tap()
  await showsStatus('Abierto')
  await page().locator('.js-dropdown').tap()
  await tap(phone.page, 'Solicitar')
  const action = { method: 'POST', path: '/api/advance-payments/*/actions/*', times: 1 }
  await phone.sandbox.faults([{ ...action, drop: 'after' }])
  await page().getByLabel('Comentario').fill('Dos noches')
  await tap(phone.page, 'Aceptar')
  await showsStatus('Solicitado')
  expect(await advance('a2')).toMatchObject({ status_id: 1, history: [{ comment: 'Dos noches' }] })
  // Nobody changes what somebody looks through.
  expect(await phone.page.locator('.js-new-advance-payment-line').isVisible()).toBe(false)
})

test('a link shows an advance as the service has it by now, and without a network as the phone knows it', async () => {
  await act(phone, 'marcos', '/api/advance-payments/a2', 'Rechazar', 'Ve en tren')
  await goBack(phone.page)
  await row('Bilbao').waitFor()
  await phone.context.setOffline(true)
  const link = (url: string) =>
    phone.page.evaluate((url) => new BroadcastChannel('links').postMessage(url), `zelvantoapp://${url}`)
  await link('my/advance-payment/a2')
  await showsStatus('Solicitado')
  await phone.context.setOffline(false)
  await link('my/advance-payment/a2')
  await showsStatus('Rechazado')
  await tap(phone.page, 'Ver cambios')
  await page().getByText('Ve en tren').waitFor()
  await goBack(phone.page)
  await link('my/advance-payment/a4')
  await phone.page.getByText('este contenido no está disponible').waitFor()
  await homeShows(await phone.restart())
})
