const rows = '#list_of_tickets .ticket-datos'

async function logIn(phone) {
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

/** Runs in the page: chooses a month, 1 for the newest; the time until its rows are painted. */
function chooseMonth(number) {
  return new Promise((resolve) => {
    const slide = [...document.querySelectorAll('.months [data-from]')].at(-number)
    const start = performance.now()
    new MutationObserver((_, observer) => {
      observer.disconnect()
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)))
    }).observe(document.querySelector('#list_of_tickets'), { childList: true })
    slide.click()
  })
}

/** Runs in the page: takes the rows out of the list, and tells whose they were. */
function takeRows() {
  const list = document.querySelector('#list_of_tickets')
  return [document.querySelector('.months .swiper-slide-active').dataset.from.slice(0, 7), list.innerHTML]
}

/** Home after a login, and the bare page that shows the same. */
export async function openHome(phone) {
  await logIn(phone)
  const { page } = await phone.open('/', rows)
  await page.waitForSelector('.months .swiper-slide-active')
  const known = { rows: {} }
  for (const number of [2, 1]) {
    await page.evaluate(chooseMonth, number)
    const [month, markup] = await page.evaluate(takeRows)
    known.rows[month] = markup
  }
  known.screen = await page.evaluate(() => {
    document.querySelector('#list_of_tickets').replaceChildren()
    return document.querySelector('.global-content').innerHTML
  })
  await page.close()

  const open = (side) => (side === 'app' ? phone.open('/', rows) : phone.open('/bench/home.html', rows, known))
  return {
    open,
    async chooseMonth(page, number) {
      // A page behind another one waits up to a second for its next frame.
      await page.bringToFront()
      return page.evaluate(chooseMonth, number)
    },
  }
}
