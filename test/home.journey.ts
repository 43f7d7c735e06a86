import { afterAll, beforeAll, expect, test } from 'vitest'
import { openPhone, type Phone } from './app'
import { homeShows, logIn, tap } from './log_in'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await phone.renew()
  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)
  await tap(phone.page, 'Entendido')
})
afterAll(() => phone.close())

const rows = () => phone.page.locator('.ticket-datos')
const shown = () => rows().evaluateAll((all) => all.map(({ dataset }) => dataset.id))

/** The ids of a month's expenses, as the service has them. */
async function ofMonth(monthsAgo: number): Promise<string[]> {
  const { expenses } = await phone.sandbox.state()
  const own = expenses.filter(({ user_id }: { user_id: number }) => user_id === 101)
  const month = ({ date }: { date: string }) => date.slice(0, 7)
  const months = [...new Set<string>(own.map(month))].sort().reverse()
  return own.filter((one: { date: string }) => month(one) === months[monthsAgo]).map(({ _id }: { _id: string }) => _id)
}
const same = (ids: string[]) => expect.poll(async () => (await shown()).sort(), { timeout: 10_000 }).toEqual(ids.sort())

test('the newest month opens; a tap on another one shows its expenses', async () => {
  await same(await ofMonth(0))
  await phone.page.locator('.month').nth(-2).tap()
  await same(await ofMonth(1))
})

/** The app's own files are on every phone. */
async function restartWithoutNetwork(): Promise<void> {
  await phone.context.route(/\/(api|oauth|sandbox)\//, (route) => route.abort('internetdisconnected'))
  await phone.restart()
}

test('without a network a restart shows the same expenses', async () => {
  const newest = await ofMonth(0)
  await restartWithoutNetwork()
  await same(newest)
  await tap(phone.page, 'Aceptar')
  await phone.context.unrouteAll()
})

test('a synchronization that fails half way leaves the expenses in use', async () => {
  const newest = await ofMonth(0)
  await phone.sandbox.faults([{ method: 'GET', path: '/api/expenses', status: 500 }])
  await phone.page.locator('.ui-header.active .open-aside').tap()
  await tap(phone.page, 'Sincronizar')
  await phone.page.getByText('No se han podido sincronizar los datos').waitFor()
  await restartWithoutNetwork()
  await same(newest)
})
