import { afterAll, beforeAll, expect, test } from 'vitest'
import { openPhone, type Phone } from './app'
import { enterApp, tap } from './log_in'
import { atRest, pressBack } from './waits'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
})
afterAll(() => phone.close())

const banner = (uuid: string, more: object = {}) => ({ user_id: 114, uuid, title: uuid, message: 'Texto', ...more })
const dialog = (title: string) => phone.page.getByRole('heading', { name: title })

test('banners follow the news one by one; one that blocks stays, and what was closed does not come back', async () => {
  await phone.page.goto(phone.url)
  await phone.sandbox.reset({
    banners: [
      banner('Viejo', { blocking: true, extra_data: { lastAppVersion: '1.0.9' } }),
      banner('Cierre', { read_mark_allowed: true }),
      banner('Actualice', { blocking: true, extra_data: { lastAppVersion: '99' } }),
    ],
  })
  await enterApp(phone.page, 'carmen')
  await dialog('Cierre').waitFor()
  await phone.page.getByRole('checkbox', { name: 'No volver a mostrar' }).tap()
  await tap(phone.page, 'Aceptar')
  await dialog('Actualice').waitFor()
  await pressBack(phone.page)
  await atRest(phone.page)
  expect(await dialog('Actualice').isVisible()).toBe(true)

  await phone.restart()
  await dialog('Actualice').waitFor()
  expect(await dialog('Cierre').count()).toBe(0)
})
