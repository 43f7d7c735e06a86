/*
 * Measures what a change costs the app among 20,000 expenses, beside a bare page that repeats the
 * same requests and shows the same screen. openChanges logs in, opens both pages once and returns
 * functions that take a side and resolve to a figure. On the app's side, a run prepares, starts
 * the change and waits for rest, then keeps its requests and screen under a name. The bare side
 * hands that record to its page, so an app run under the same name has to come first.
 */
import { logIn, rows, screenOf } from './logged_in.mjs'

const form = '.data-contenido.current .expense-form'
const photos = 3

/** A tap on what stands on some screen of the app. */
const press = (page, route) =>
  page.evaluate((route) => {
    // click() runs its listeners before it returns, so the button can go right after it.
    const button = document.createElement('button')
    button.dataset.ruta = route
    document.querySelector('.app').append(button)
    button.click()
    button.remove()
  }, route)

/** The app with 20,000 expenses, and the page that does the same bare: it repeats the app's requests. */
export async function openChanges(phone) {
  await phone.renew({ expenses: 20_000 })
  await logIn(phone)
  const app = await phone.open('/', rows)
  const bare = await phone.open('/bench/changes.html', '.ready')
  const { page } = app
  await page.waitForTimeout(3000)

  const requests = async () => {
    const all = await (await fetch(`${new URL(page.url()).origin}/sandbox/requests`)).json()
    // HEAD requests and paths outside /api/ are left out here, so both the count before a change
    // and the slice after it follow the same rule.
    return all.filter(({ method, path }) => method !== 'HEAD' && path.startsWith('/api/'))
  }
  // The hidden loader would never count as visible, which is what waitForSelector waits for by
  // default; hence "attached".
  const isAtRest = () => page.waitForSelector('.overlay-loader.visibility-h', { state: 'attached' })
  const made = {}

  /** The main thread's work until the app is at rest again, or for how long it is "blocked". */
  const measure = (figure, name, prepare, start) => async (side) => {
    if (side === 'bare') {
      await bare.page.bringToFront()
      return bare[figure](() => bare.page.evaluate((known) => window.repeat(known), made[name]))
    }
    await prepare()
    await page.bringToFront()
    const before = (await requests()).length
    const time = await app[figure](async () => {
      await start()
      // A loader that has not appeared yet looks the same as one that is done, so the check for
      // rest waits first.
      await page.waitForTimeout(1500)
      await isAtRest()
      await page.waitForTimeout(500)
    })
    // Kept from the first run under a name. With 12 requests before and 15 after, the last three
    // are the change's own.
    made[name] ??= { requests: (await requests()).slice(before), ...(await screenOf(page)) }
    return time
  }

  const openForm = async () => {
    await page.bringToFront()
    if (!(await page.isVisible(form))) await page.locator('.ticket-datos[data-ruta="detail"]').first().tap()
    await page.waitForSelector(form)
    await page.waitForTimeout(1000)
    // The time makes the comment differ from round to round, so there is something to save.
    await page.fill(`${form} [name="comments"]`, `At ${Date.now()}`)
  }
  const leaveForm = async () => {
    await page.bringToFront()
    if (!(await page.isVisible(form))) return
    await page.locator('.ui-header.active .btn-back').tap()
    await page.waitForSelector(rows)
    await page.waitForTimeout(1000)
  }
  const save = () => page.locator('.data-contenido.current [data-ruta="saveTicket"]').tap()
  const synchronize = () => press(page, 'synchronize')
  return {
    save: measure('mainThread', 'save', openForm, save),
    synchronization: measure('mainThread', 'synchronization', leaveForm, synchronize),
    taps: measure('blocked', 'synchronization', leaveForm, synchronize),
    photos: measure(
      'mainThread',
      'photos',
      async () => {
        await leaveForm()
        // The bare page has the function that writes waiting photos; this happens in the
        // preparation, outside the measured time.
        await bare.page.evaluate((count) => window.addPhotos(count), photos)
      },
      () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange'))),
    ),
  }
}
