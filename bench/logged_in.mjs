export const rows = '#list_of_tickets .ticket-datos'

export async function logIn(phone) {
  const { page } = await phone.open('/', '#username')
  const next = page.locator('.js-on-login-pressed')
  await page.fill('#username', 'lucia@brisaluz.example')
  await next.click()
  await page.fill('#password', 'Zelvanto-1')
  await next.click()
  await page.waitForSelector(rows)
  // What follows the first home screen is written down too.
  await page.waitForTimeout(3000)
  await page.close()
}

/** Runs in the page: notes how long after each event of a tap its effect was painted. */
function noteTaps() {
  window.taps = []
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) window.taps.push(duration)
  }).observe({ type: 'event', durationThreshold: 16 })
}

/** Runs in the page: notes how long after the next tap its screen has changed for the last time. */
function noteRest() {
  const screens = document.querySelector('#main-data-content')
  const watch = ({ timeStamp }) =>
    new MutationObserver(() => {
      window.rest = performance.now() - timeStamp
    }).observe(screens, { subtree: true, childList: true, attributes: true, characterData: true })
  addEventListener('pointerdown', watch, { capture: true, once: true })
}

/** Runs in the page: the rows that the next month begins with; those out of sight follow later. */
const nextRows = () =>
  new Promise((resolve) => {
    const list = document.querySelector('#list_of_tickets')
    new MutationObserver((_, observer) => {
      observer.disconnect()
      resolve(list.innerHTML)
    }).observe(list, { childList: true })
  })

/** Taps a month, 1 for the newest; the time until its rows are painted. */
async function chooseMonth(page, number) {
  // A page behind another one waits up to a second for its next frame, and has some work in front.
  await page.bringToFront()
  await page.waitForTimeout(250)
  await page.evaluate('taps.length = 0')
  await page.locator('.months [data-from]').nth(-number).tap()
  await page.waitForFunction('taps.length > 0')
  // Until the month is complete and the carousel stands still.
  await page.waitForTimeout(600)
  return page.evaluate('Math.max(...taps)')
}

/** Opens a record from its row; how long the main thread works until its screen is at rest. */
async function openRecord({ page, mainThread }, row, screen) {
  await page.bringToFront()
  const { x, y } = await page.locator(row).first().boundingBox()
  // Looking for the screen meanwhile would be work as well.
  const time = await mainThread(async () => {
    await page.touchscreen.tap(x + 30, y + 30)
    await page.waitForTimeout(2500)
  })
  await page.waitForSelector(`.data-contenido.current ${screen}`, { timeout: 1000 })
  return time
}

const isBare = (page) => page.url().includes('/bench/')

async function leaveRecord({ page }, row) {
  // The bare page knows no way back.
  if (isBare(page)) await page.reload()
  else await page.locator('.ui-header.active .btn-back').tap()
  await page.waitForSelector(row)
  await page.waitForTimeout(1500)
}

const openForm = (opened) => openRecord(opened, '.ticket-datos[data-ruta="detail"]', '.expense-form')
const leaveForm = (opened) => leaveRecord(opened, rows)

/** Opens an expense as soon as a start shows its rows: the time until the form rests, and the main thread's work. */
async function openFirstForm(opened) {
  const { page } = opened
  await page.evaluate(noteRest)
  const work = await openForm(opened)
  const time = await page.evaluate('rest')
  await page.close()
  return { time, work }
}

const crowded = '[data-ruta="report_detail"][data-id="r1"]'
export const openReport = (opened) => openRecord(opened, crowded, '.report-expenses')
export const leaveReport = (opened) => leaveRecord(opened, crowded)

/** A report's menu leads to its summary. */
export async function openSummary(opened) {
  const { page } = opened
  if (!(await page.isVisible('.report-expenses'))) await openReport(opened)
  await page.locator('.ui-header.active .js-show-context-menu').tap()
  await page.waitForTimeout(1000)
  return openRecord(opened, '.js-context-menu [data-ruta="reportSummary"]', '.summary-tabs')
}
export const leaveSummary = (opened) => leaveRecord(opened, `.report-expenses, ${crowded}`)

/** Runs in the page: searches with what the sheet of filters says; the time until the first results are painted. */
const timeToResults = () =>
  new Promise((resolve) => {
    const start = performance.now()
    new MutationObserver((_, observer) => {
      if (!document.querySelector('.js-results')) return
      observer.disconnect()
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)))
    }).observe(document.body, { childList: true, subtree: true })
    document.querySelector('.pip .button[data-ruta="search"]').click()
  })

/** Searches the expenses of a year, and goes back home. */
export async function search(page) {
  await page.bringToFront()
  await page.locator('.js-search-filters:visible').first().tap()
  await page.waitForSelector('.pip .button[data-ruta="search"]')
  await page.waitForTimeout(1000)
  const time = await page.evaluate(timeToResults)
  await page.waitForTimeout(1000)
  await page.locator('.ui-header.active .btn-back').tap()
  await page.waitForSelector('.months')
  await page.waitForTimeout(1000)
  return time
}

/** What a bare page needs to show the same as the app. */
export const screenOf = (page) =>
  page.evaluate(() => ({
    screen: document.querySelector('.global-content').innerHTML,
    styles: [...document.styleSheets].flatMap(({ href }) => href ?? []),
  }))

/** Home after a login, and the bare page that shows the same. */
export async function openHome(phone) {
  const known = { rows: {} }
  const open = async (side) => {
    const opened = await (side === 'app' ? phone.open('/', rows) : phone.open('/bench/home.html', rows, known))
    await opened.page.evaluate(noteTaps)
    return opened
  }

  await logIn(phone)
  const opened = await open('app')
  const { page } = opened
  await page.waitForSelector('.months [aria-current]')
  for (const number of [2, 1]) {
    const markup = page.evaluate(nextRows)
    await chooseMonth(page, number)
    const month = await page.locator('.months [data-from]').nth(-number).getAttribute('data-from')
    known.rows[month.slice(0, 7)] = await markup
  }
  await openForm(opened)
  known.form = await page.locator('.data-contenido.current').innerHTML()
  await leaveForm(opened)
  await page.evaluate(() => document.querySelector('#list_of_tickets').replaceChildren())
  Object.assign(known, await screenOf(page))
  await page.close()
  return { open, chooseMonth, openForm, leaveForm, openFirstForm }
}

/** The reports of somebody with 300 expenses in one of them, and the bare page that shows the same. */
export async function openReports(phone) {
  await phone.renew({ expenses: 5000, crowded_report: 300 })
  await logIn(phone)
  const app = await phone.open('/', rows)
  const { page } = app
  await page.locator('.ui-header.active .open-aside').tap()
  await page.locator('.menu-aside [data-ruta="reports"]').tap()
  await page.waitForSelector(crowded)
  await page.waitForTimeout(1500)
  const drawn = () => page.locator('.data-contenido.current').innerHTML()
  await openReport(app)
  const report = await drawn()
  const menu = await page.locator('.js-context-menu').innerHTML()
  await openSummary(app)
  const summary = await drawn()
  await leaveSummary(app)
  await leaveReport(app)
  const known = { ...(await screenOf(page)), report, menu, summary }
  return { app, bare: await phone.open('/bench/reports.html', crowded, known) }
}
