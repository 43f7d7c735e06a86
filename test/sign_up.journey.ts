import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openPhone, type Phone } from './app'
import { homeShows, logIn, loginShows, tap } from './log_in'
import { hold, pressBack } from './waits'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
})
beforeEach(async () => {
  await loginShows(await phone.renew())
})
afterAll(() => phone.close())

const says = (text: string | RegExp) => phone.page.getByText(text).waitFor()
const field = (label: string) => phone.page.getByLabel(label, { exact: true })

/** The box beside the words, which open the text. */
const tick = (words: RegExp) => phone.page.getByRole('checkbox', { name: words }).tap()

async function acceptTerms(): Promise<void> {
  await tick(/acepto la política/)
  await tick(/acepto los términos/)
}

async function fillPasswords(): Promise<void> {
  await field('Introduce una contraseña').fill('Secreto-1')
  await field('Repite la contraseña').fill('Secreto-1')
}

test('somebody signs up, after a look back at the form', async () => {
  const { page, sandbox } = phone
  await tap(page, 'Regístrate')
  await field('Introduce tu correo electrónico').fill('nueva@brisaluz.example')
  await field('Introduce una contraseña').fill('Secreto1')
  await field('Repite la contraseña').fill('Secreto1')
  await page.getByRole('radio', { name: 'Soy una empresa' }).tap()
  await tap(page, 'Continuar')
  await says('La contraseña debe contener al menos un símbolo.')
  await tap(page, 'Aceptar')

  await fillPasswords()
  await tap(page, 'Continuar')
  await tap(page, 'Atrás')
  expect(await field('Introduce tu correo electrónico').inputValue()).toBe('nueva@brisaluz.example')
  expect(await field('Introduce una contraseña').inputValue()).toBe('')

  await fillPasswords()
  await tap(page, 'Continuar')
  await acceptTerms()
  await tap(page, 'Crear cuenta')
  await says(/un correo para validar/)
  await tap(page, 'Aceptar')
  await loginShows(page)
  const { users } = await sandbox.state()
  expect(users.at(-1)).toMatchObject({ email: 'nueva@brisaluz.example', company_type_id: 1, status_id: 0 })
})

test.each([
  ['Crear cuenta', async () => {}],
  [
    'Continuar',
    async () => {
      await tap(phone.page, 'Atrás')
      await fillPasswords()
    },
  ],
])('a sign-up whose answer is lost is done with the next tap on "%s"', async (button, goThere) => {
  const { page, sandbox } = phone
  await tap(page, 'Regístrate')
  await field('Introduce tu correo electrónico').fill('nueva@brisaluz.example')
  await fillPasswords()
  await page.getByRole('radio', { name: 'Soy una empresa' }).tap()
  await tap(page, 'Continuar')
  await acceptTerms()
  for (const drop of ['before', 'after'] as const) {
    await sandbox.faults([{ path: '/api/register', drop }])
    await tap(page, 'Crear cuenta')
    await says(/El servicio no responde/)
    await page.getByText(/El servicio no responde/).waitFor({ state: 'hidden' })
  }
  await sandbox.faults([])
  await goThere()
  await tap(page, button)
  await says(/un correo para validar/)
})

test('whoever has not accepted the terms gets in with both boxes ticked', async () => {
  const { page, sandbox } = phone
  await logIn(page, 'bruno')
  await tick(/acepto la política/)
  await tap(page, 'Continuar')
  await says(/Debes aceptar la política de privacidad y los términos/)
  await tap(page, 'Aceptar')
  expect((await sandbox.requests()).filter(({ path }) => path.endsWith('accept-terms'))).toEqual([])

  await tap(page, 'términos y condiciones de uso')
  await says(/VIGÉSIMA. Ley aplicable/)
  await page.getByRole('button', { name: 'Atrás' }).last().tap()
  await tick(/acepto los términos/)
  const body = { data: { message: 'Los términos han cambiado.' } }
  await sandbox.faults([{ path: '/api/register/accept-terms', status: 403, body }])
  await tap(page, 'Continuar')
  await says('Los términos han cambiado.')
  await tap(page, 'Aceptar')

  // Who goes back while everything comes down must not end up at home without being logged in.
  const answer = await hold(phone, { path: '/api/expenses' })
  await tap(page, 'Continuar')
  await answer.asked()
  await pressBack(page)
  await answer.letGo()
  await says('Ahora mismo no tienes gastos')
  await homeShows(await phone.restart())
})

test('the first login founds a company and opens the app', async () => {
  const { page, sandbox } = phone
  await logIn(page, 'clara@nieto.example')
  await says('Un paso más')
  await field('CIF/NIF').fill('B12345674')
  await field('Nombre de la empresa').fill('Nieto Diseño')
  await field('Dirección fiscal').fill('Calle Mayor, 1')
  await field('Código postal').fill('03001')
  await field('Ciudad').fill('Alicante')
  await tap(page, 'Empezar')
  await says('Indica tu rol.')
  await tap(page, 'Aceptar')
  // Its own way back asks as the phone's does.
  await tap(page, 'Volver al inicio de sesión')
  await tap(page, 'Cancelar')

  await page.getByRole('radio', { name: 'Responsable' }).tap()
  await page.getByRole('radio', { name: 'Francia' }).tap()
  await tap(page, 'Empezar')
  await says(/no tiene un formato correcto/)
  // First the company exists and its founder still has to join it; then they have joined, and nobody else may.
  for (const [button, drop] of [
    ['Continuar', 'before'],
    ['Empezar', 'after'],
  ] as const) {
    await sandbox.faults([{ method: 'PUT', path: '/api/me', drop }])
    await tap(page, button)
    await says(/El servicio no responde/)
    await page.getByText(/El servicio no responde/).waitFor({ state: 'hidden' })
  }
  await sandbox.faults([])
  await tap(page, 'Empezar')
  await says('Ahora mismo no tienes gastos')
  const { companies, users } = await sandbox.state()
  expect(companies.at(-1)).toMatchObject({ cif: 'B12345674', name: 'Nieto Diseño', country_id: 'FR' })
  expect(users.find(({ id }: { id: number }) => id === 108)).toMatchObject({ status_id: 2 })
})
