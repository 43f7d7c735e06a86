import { afterAll, beforeAll, test } from 'vitest'
import { openPhone, type Phone } from './app'
import { goHome, logIn, loginShows, tap } from './log_in'
import { openProfile, people } from './own_expenses'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
})
afterAll(() => phone.close())

test('the app changes to the language of whoever logs in', async () => {
  await phone.sandbox.reset({ users: [{ id: 101, language: 'de' }] })
  const page = await phone.restart()
  await logIn(page, 'lucia')
  await page.getByText('Wir haben unsere App aktualisiert').waitFor()
  await page.getByText('Dezember').first().waitFor()
})

test('whoever has to accept the terms reads them in their own language', async () => {
  await phone.renew(undefined, { users: [{ id: people.bruno, language: 'de' }] })
  await logIn(phone.page, 'bruno')
  await phone.page.getByText('Grundlegende Informationen zum Datenschutz').waitFor()
})

test('whoever comes back reads their own language, also when their lists can’t be brought up to date', async () => {
  await goHome(phone, 'lucia')
  await openProfile(phone)
  await tap(phone.page, 'Cerrar sesión')
  await loginShows(phone.page)
  await phone.sandbox.reset({ users: [{ id: people.lucia, language: 'de' }] })
  await phone.sandbox.faults([{ path: '/api/reports', status: 503 }])
  await logIn(phone.page, 'lucia')
  await phone.page.getByText('Dezember').first().waitFor()
})
