import { afterAll, beforeAll, expect, test } from 'vitest'
import { openPhone, type Phone } from './app'
import { goHome, homeShows, scrollToEnd, tap } from './log_in'
import { atRest } from './waits'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'lucia')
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
const same = (ids: string[]) =>
  expect
    .poll(
      async () => {
        await scrollToEnd(phone.page)
        return (await shown()).sort()
      },
      { timeout: 10_000 },
    )
    .toEqual(ids.sort())

/** A finger that moves on a row by so many pixels to the left, from where it has no text to select. */
async function swipe(id: string, width: number): Promise<void> {
  const { page } = phone
  const expense = page.locator(`.ticket-datos[data-id="${id}"]`)
  await expense.scrollIntoViewIfNeeded()
  const row = (await expense.boundingBox())!
  const finger = await phone.context.newCDPSession(page)
  const touch = (type: string, ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type: type as 'touchStart', touchPoints })
  const at = (share: number) => ({ x: row.x + row.width * 0.6 - width * share, y: row.y + row.height / 2 })
  await touch('touchStart', at(0))
  for (const share of [0.2, 0.4, 0.6, 0.8, 1]) await touch('touchMove', at(share))
  await touch('touchEnd')
}

/** Swipes the first row that may be deleted, taps the button behind it, and says yes. */
async function deleteFirst(): Promise<string> {
  const { page } = phone
  const button = page.locator('.delete-ticket').first()
  const id = (await button.getAttribute('data-id'))!
  // Rows can be swiped a moment after they show.
  const isOpen = async () => {
    await swipe(id, 180)
    return page.locator('.js-swiped').count()
  }
  await expect.poll(isOpen, { timeout: 10_000, interval: 500 }).toBe(1)
  await button.tap()
  await tap(page, 'Aceptar')
  return id
}

test('a deleted expense leaves the list at once, and stays when the service refuses', async () => {
  const before = await ofMonth(0)
  const deleted = await deleteFirst()
  await phone.page.getByText('eliminad').waitFor()
  const left = before.filter((id) => id !== deleted)
  await same(left)
  expect((await ofMonth(0)).sort()).toEqual(left.sort())

  await phone.sandbox.faults([{ method: 'DELETE', path: '/api/expenses/*', status: 403 }])
  await deleteFirst()
  await phone.page.getByText('No se ha podido eliminar').waitFor()
  await same(left)
  await phone.sandbox.faults([])
})

test('a finger that moves a little opens an expense, a swipe that is given up opens none', async () => {
  const { page } = phone
  // The first one is still open.
  const id = (await page.locator('.delete-ticket').nth(1).getAttribute('data-id'))!
  await swipe(id, 22)
  await atRest(page)
  await swipe(id, 5)
  await page.locator('.data-contenido.current form').waitFor()
  await page.locator('.btn-back:visible').tap()
  await homeShows(page)
})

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
