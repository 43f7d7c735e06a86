import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openPhone, type Phone } from './app'
import { enterApp, homeShows, logIn, loginShows, openFromMenu, openMenu, tap } from './log_in'

const people = { lucia: 101, pau: 104 }
type Person = keyof typeof people

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
})
beforeEach(async () => {
  await loginShows(await phone.renew())
})
afterAll(() => phone.close())

/** An expense that was made on the phone: it comes with the login, and then the service has never heard of it. */
const waiting = (person: Person, name: string) => ({
  _id: `localId_${people[person]}`,
  user_id: people[person],
  company_id: 11,
  unsync: true,
  name,
  type_id: 0,
  status_id: 1,
  category_id: 4,
  date: new Date().toISOString().slice(0, 19).replace('T', ' '),
  amount: 23.5,
})

async function logInWithWaiting(person: Person, name: string): Promise<void> {
  await phone.sandbox.reset({ expenses: [waiting(person, name)] })
  await logIn(phone.page, person)
  await homeShows(phone.page)
  await phone.sandbox.reset()
}

async function openProfile(): Promise<void> {
  await openFromMenu(phone.page, 'profile')
  await phone.page.getByRole('button', { name: 'Cerrar sesión', exact: true }).waitFor()
}

async function logOut(): Promise<void> {
  await openProfile()
  await tap(phone.page, 'Cerrar sesión')
}

/** While one list slides in over another both can be seen. */
const expense = (name: string) => phone.page.getByRole('button', { name: new RegExp(name) }).first()
const expectNone = (name: string) => expect.poll(() => expense(name).count()).toBe(0)

async function stored(name: string): Promise<{ user_id: number }[]> {
  const { expenses } = await phone.sandbox.state()
  return expenses.filter((one: { name: string }) => one.name === name)
}

test('two people share a phone: each finds their own expenses, and each is sent once, in its own name', async () => {
  await logInWithWaiting('lucia', 'Taxi nocturno')
  await tap(phone.page, 'Entendido')
  await expense('Taxi nocturno').waitFor()
  await openProfile()
  await phone.context.setOffline(true)
  await tap(phone.page, 'Cerrar sesión')
  await phone.page.getByText(/aún no se han subido/).waitFor()
  await tap(phone.page, 'Aceptar')
  await loginShows(phone.page)
  await phone.context.setOffline(false)

  await logIn(phone.page, 'pau')
  await homeShows(phone.page)
  await expectNone('Taxi nocturno')
  await logOut()
  await loginShows(phone.page)
  expect(await stored('Taxi nocturno')).toEqual([])

  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)
  await expense('Taxi nocturno').waitFor()
  expect(await stored('Taxi nocturno')).toMatchObject([{ user_id: people.lucia }])
})

test('somebody whose account moves to another host finds what waits on the phone, and it goes up there', async () => {
  await logInWithWaiting('lucia', 'Taxi nocturno')
  await tap(phone.page, 'Entendido')
  await logOut()
  await tap(phone.page, 'Aceptar')
  await loginShows(phone.page)
  await phone.sandbox.reset({ users: [{ id: people.lucia, host: 'fr' }] })

  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)
  await expense('Taxi nocturno').waitFor()
  expect(await stored('Taxi nocturno')).toMatchObject([{ user_id: people.lucia }])
})

test('whoever logs in on another page than the person at work gets only their own expenses', async () => {
  const other = await phone.context.newPage()
  await other.goto(phone.url)
  await loginShows(other)
  await logInWithWaiting('lucia', 'Taxi nocturno')
  await logIn(other, 'pau')
  await homeShows(other)
  await other
    .getByRole('button', { name: /Taxi Aeropuerto/ })
    .first()
    .waitFor()
  expect(await other.getByRole('button', { name: /Taxi nocturno/ }).count()).toBe(0)
  // The first page has changed hands too.
  await expectNone('Taxi nocturno')
  expect(await stored('Taxi nocturno')).toEqual([])
})

test.each(['/oauth/token', '/api/me', '/api/categories', '/api/expenses'])(
  'a login that breaks off at %s opens nothing, and sends nothing of the person before',
  async (path) => {
    await logInWithWaiting('lucia', 'Taxi nocturno')
    await tap(phone.page, 'Entendido')
    await logOut()
    await tap(phone.page, 'Aceptar')
    await loginShows(phone.page)

    await phone.sandbox.faults([{ path, drop: 'before' }])
    await logIn(phone.page, 'pau')
    await phone.page.getByText(/El servicio no responde/).waitFor()
    await loginShows(await phone.restart())

    await phone.sandbox.faults([])
    await logIn(phone.page, 'pau')
    await homeShows(phone.page)
    await expectNone('Taxi nocturno')
    expect(await stored('Taxi nocturno')).toEqual([])
  },
)

test('whoever comes back and is refused at once is told so at the login, and gets in once they are not', async () => {
  await enterApp(phone.page, 'lucia')
  await logOut()
  await loginShows(phone.page)

  await phone.sandbox.faults([{ path: '/api/expenses', status: 401 }])
  await phone.page.route('**/oauth/token', (route) =>
    /grant_type\W+refresh_token/.test(route.request().postData() ?? '')
      ? route.fulfill({ status: 401, json: { message: 'The refresh token is invalid.' } })
      : route.continue(),
  )
  await logIn(phone.page, 'lucia')
  await phone.page.getByText('La sesión ha caducado').waitFor()
  await loginShows(phone.page)
  await phone.page.waitForTimeout(1000)
  expect(await phone.page.locator('.open-aside:visible').count()).toBe(0)

  await phone.page.unroute('**/oauth/token')
  await phone.sandbox.faults([])
  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)
})

test('an app that is closed during its first download gets everything at the next start', async () => {
  const settings = { settings: { app: { app_customization: { 'main-color': '#0b3c49' } }, global: {} } }
  await phone.sandbox.reset({ companies: [{ id: 11, settings }] })
  await phone.sandbox.faults([{ path: '/api/expenses', delay: 20_000, times: 1 }])
  await logIn(phone.page, 'lucia')
  await vi.waitUntil(async () => (await phone.sandbox.requests()).some(({ path }) => path === '/api/expenses'), 10_000)
  await homeShows(await phone.restart())
  const color = () => getComputedStyle(document.documentElement).getPropertyValue('--main-color')
  expect(await phone.page.evaluate(color)).toBe('#0b3c49')
})

async function actForPau(): Promise<void> {
  await openProfile()
  await phone.page.getByRole('listitem').filter({ hasText: 'Pau Serra' }).getByRole('button').tap()
}

async function comeBack(): Promise<void> {
  await openMenu(phone.page)
  await tap(phone.page, 'Volver a mi sesión')
}

/** Pau has never opened the app, and so has not accepted its terms. */
const openBoth = async () => {
  await phone.sandbox.reset({
    users: [{ id: people.pau, pop_checked: 0, tyc_checked: 0 }],
    expenses: [waiting('lucia', 'Taxi propio'), waiting('pau', 'Taxi de Pau')],
  })
  await logIn(phone.page, 'lucia')
  await tap(phone.page, 'Entendido')
}

test('acting for a colleague and coming back loses nothing on either side', async () => {
  await openBoth()
  await actForPau()
  await expense('Taxi de Pau').waitFor()
  await expectNone('Taxi propio')
  await phone.sandbox.reset()

  await phone.sandbox.faults([{ method: 'POST', path: '/api/expenses', status: 500 }])
  await comeBack()
  await expense('Taxi propio').waitFor()
  await expectNone('Taxi de Pau')
  await actForPau()
  await expense('Taxi de Pau').waitFor()

  await phone.sandbox.faults([])
  await comeBack()
  await expense('Taxi propio').waitFor()
  expect(await stored('Taxi de Pau')).toMatchObject([{ user_id: people.pau }])
  expect(await stored('Taxi propio')).toEqual([])
})

test('whoever cannot get into a colleague’s session, or out of it, has their own again', async () => {
  await logInWithWaiting('lucia', 'Taxi propio')
  await tap(phone.page, 'Entendido')
  await phone.sandbox.faults([{ path: '/api/expenses', status: 500, times: 1 }])
  await actForPau()
  await phone.page.getByText(/El servicio no responde/).waitFor()
  await expense('Taxi propio').waitFor()

  await phone.sandbox.faults([])
  await actForPau()
  await expense('Taxi Aeropuerto').waitFor()
  await phone.sandbox.faults([{ path: '/api/me', status: 503 }])
  await comeBack()
  await expense('Taxi propio').waitFor()
})

test.each(['/api/me/lastSync', '/api/expenses'])(
  'a colleague’s session that the service refuses at %s gives way to the own one',
  async (path) => {
    await openBoth()
    await actForPau()
    await expense('Taxi de Pau').waitFor()
    await phone.sandbox.reset({ changed: { [people.pau]: '2999-01-01 00:00:00' } })
    await phone.sandbox.faults([{ path, status: 401, times: 1 }])
    await phone.restart()
    await expense('Taxi propio').waitFor()
    await expectNone('Taxi de Pau')
  },
)

test('a colleague’s session that comes too late opens for nobody', async () => {
  await openBoth()
  await phone.sandbox.faults([{ path: '/api/auth/delegatedLogin', delay: 3000 }])
  const answered = phone.page.waitForResponse(/delegatedLogin/)
  await actForPau()
  // So soon after a touch, a click is its echo.
  await phone.page.waitForTimeout(600)
  // The loader lies over the page, but a session can also end by itself.
  await phone.page.evaluate(() => {
    const button = document.createElement('button')
    button.dataset.ruta = 'logout'
    document.querySelector('.app')?.append(button)
    button.click()
  })
  await loginShows(phone.page)
  await answered
  await phone.page.waitForTimeout(1000)
  await loginShows(phone.page)
  expect((await phone.sandbox.requests()).filter(({ headers }) => headers.delegatee)).toEqual([])
})

test('an app that is closed on the way into a colleague’s session opens with the own one', async () => {
  await openBoth()
  await phone.sandbox.faults([{ path: '/api/me', delay: 5000, times: 1 }])
  const asked = phone.page.waitForRequest((request) => request.url().includes('/api/me'))
  await actForPau()
  await asked
  await phone.restart()
  await expense('Taxi propio').waitFor()
})

test('a session that ends over an open sheet leaves nothing of it to the next person', async () => {
  await logIn(phone.page, 'lucia')
  await tap(phone.page, 'Entendido')
  await openFromMenu(phone.page, 'zel_card_screen')
  await phone.page.locator('.js-zel-card-on-dots-pressed:visible').first().tap()
  await phone.sandbox.faults([
    { path: '/api/*', status: 401 },
    { path: '/oauth/token', status: 401, times: 1, body: { message: 'The refresh token is invalid.' } },
  ])
  await phone.page.locator('.page-in-page .js-zel-card-change-state').tap()
  await phone.page.getByText('La sesión ha caducado').waitFor()
  await loginShows(phone.page)
  // Also what is out of sight.
  const left = () => phone.page.locator('.app').evaluate((app) => app.innerHTML.match(/Ferrer|lucia@|zel-card-change/g))
  await expect.poll(left).toBeNull()

  await phone.sandbox.faults([])
  await logIn(phone.page, 'pau')
  await homeShows(phone.page)
  expect(await left()).toBeNull()
})
