import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openPhone, type Phone } from './app'
import { beginExpense } from './expense_steps'
import { goHome, homeShows, loginShows, openMenu, tap } from './log_in'
import { comeToFront, openLink, push } from './messages'
import { openProfile, people } from './own_expenses'
import { openReports } from './report_steps'
import { atRest } from './waits'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
})
afterAll(() => phone.close())

type Do = (page: Page) => Promise<unknown>
const shown = (page: Page, selector: string) => page.locator(`.data-contenido.current ${selector}`).first()

/** A new expense that its user is asked about before it is saved. */
async function beginSave(page: Page): Promise<void> {
  const form = await beginExpense(page, 'Garaje Norte')
  await form.locator('[name="amount"]').fill('12.5')
  await page.locator('.ui-header.active [data-type="save"] button').tap()
}
const fromForm =
  (opener: string): Do =>
  async (page) => {
    await shown(page, '[data-id="e3"]').tap()
    await shown(page, opener).tap()
  }

/** What can lie over a screen: how it is opened, and what can be seen then. */
const layers: Record<string, [open: Do, sign: string]> = {
  'the question of a save': [beginSave, '.mensaje .save-ticket-no-check-taxes'],
  'a question before a deletion': [fromForm('.delete-ticket'), '.mensaje [data-ruta="deleteTicket"]'],
  'a question about entries': [
    async (page) => {
      await shown(page, '[data-id="e3"]').tap()
      await shown(page, '[name="comments"]').fill('Con el cliente')
      await page.locator('.ui-header.active .btn-back').tap()
    },
    '.mensaje .js-leave-form',
  ],
  currencies: [fromForm('.js-select-currency-from-populars'), '.mensaje [data-code="USD"]'],
  categories: [fromForm('.js-change-ticket-category'), '.page-in-page .tile'],
  'a calendar': [fromForm('[name="date"] + input'), '.picker'],
  filters: [(page) => page.locator('.js-search-filters:visible').tap(), '.page-in-page [data-form="search_filters"]'],
  'the filters of another list': [
    async (page) => {
      await openReports(page)
      await page.locator('.js-search-filters:visible').tap()
    },
    '.page-in-page .js-action-button',
  ],
  'a context menu': [
    async (page) => {
      await openReports(page)
      await shown(page, '[data-ruta="report_detail"]').tap()
      await page.locator('.js-show-context-menu:visible').tap()
    },
    '.js-context-menu button',
  ],
  'the side menu': [openMenu, '.menu-aside'],
  'the add menu': [(page) => tap(page, 'Añadir'), '.menu-add'],
}

/** A tap that came before the layer did. */
const earlier =
  (attributes: string): Do =>
  (page) =>
    page.evaluate((attributes) => {
      const place = document.querySelector('.data-contenido.current')!
      place.insertAdjacentHTML('beforeend', `<button ${attributes}></button>`)
      ;(place.lastElementChild as HTMLElement).click()
    }, attributes)

const refusal = { path: '/oauth/token', status: 401, body: { message: 'The refresh token is invalid.' } }
async function expire(page: Page): Promise<void> {
  await phone.sandbox.faults([{ path: '/api/*', status: 401, times: 1 }, refusal])
  await push(page, { id: 2001, user_id: people.lucia, notification_type: 4 }, true)
  await comeToFront(page)
}

const asLucia = (page: Page) => page.getByText('En nombre de: Lucía Ferrer').locator('visible=true').first()

async function actForLucia(): Promise<void> {
  await goHome(phone, 'pau')
  await openProfile(phone)
  await phone.page.getByRole('listitem').filter({ hasText: 'Lucía Ferrer' }).getByRole('button').tap()
  await asLucia(phone.page).waitFor()
}

const otherExpense: Do = (page) => shown(page, '.js-expense-data-container[data-id="e9"]').waitFor()
const ownHome: Do = async (page) => {
  await asLucia(page).waitFor({ state: 'hidden' })
  await homeShows(page)
}

/** What was not saved yet has been kept, and its user is told. */
async function readOfKept(page: Page): Promise<void> {
  const dialog = page.locator('.mensaje', { hasText: 'Aún no lo habías guardado' })
  await dialog.locator('.button').first().tap()
  await dialog.waitFor({ state: 'hidden' })
  await atRest(page)
}

/** What takes its ground away, and where that leads. */
const ends: Record<string, { begin?: () => Promise<unknown>; come: Do; next: Do }> = {
  'the end of a colleague’s session': { begin: actForLucia, come: expire, next: ownHome },
  'a link': { come: (page) => openLink(page, 'my/expense/e9'), next: otherExpense },
  'a message': {
    async come(page) {
      await push(page, { id: 2001, user_id: people.lucia, notification_type: 6, data: { expense_id: 'e9' } }, true)
      await comeToFront(page)
    },
    next: otherExpense,
  },
  'a tap on the menu': { come: earlier('data-ruta="profile"'), next: (page) => shown(page, '#user_form').waitFor() },
  'the way home of an error': { come: earlier('class="js-gohome"'), next: homeShows },
  'the end of the session': { come: expire, next: loginShows },
  'a logout': { come: earlier('data-ruta="logout"'), next: loginShows },
  'the way back from a colleague': { begin: actForLucia, come: earlier('data-ruta="delegatedLogout"'), next: ownHome },
}

/** What still keeps a finger from the screen. */
const inTheWay = (page: Page) =>
  page.evaluate(() => {
    const layers = '[aria-modal="true"], .picker, [data-add-menu] .menu-add, [data-open-aside] .menu-aside'
    const loader = '.overlay-loader:not(.visibility-h)'
    return [...document.querySelectorAll(`${layers}, ${loader}, .data-contenido.current[inert]`)].map(
      ({ className }) => className,
    )
  })

const all = Object.keys(layers).flatMap((layer) => Object.keys(ends).map((end) => [layer, end] as const))
/** Each layer once. */
const some = Object.keys(layers).map(
  (layer, index) => [layer, Object.keys(ends)[index % Object.keys(ends).length]!] as const,
)

/** `LAYERS=all npm test layers.journey` tries every layer with every end. */
test.each(process.env.LAYERS ? all : some)('%s goes with its ground (%s)', async (layer, end) => {
  const [open, sign] = layers[layer]!
  const { begin = () => goHome(phone, 'lucia'), come, next } = ends[end]!
  await begin()
  const { page } = phone
  await open(page)
  await page.locator(sign).first().waitFor()
  await atRest(page)
  const before = (await phone.sandbox.state()).expenses
  await come(page)
  await atRest(page)
  // Who has typed something is asked whether it may go.
  const question = page.locator('.mensaje .js-leave-form')
  if (await question.isVisible()) await question.tap()
  await next(page)
  await atRest(page)
  if (layer === 'the question of a save' && next === ownHome) await readOfKept(page)
  expect(await inTheWay(page)).toEqual([])
  expect((await phone.sandbox.state()).expenses).toEqual(before)
})

test('a save that has ended with its session keeps nobody from the next', async () => {
  const [open, sign] = layers['the question of a save']!
  await actForLucia()
  const { page } = phone
  await open(page)
  await page.locator(sign).waitFor()
  await expire(page)
  await ownHome(page)
  await readOfKept(page)
  await phone.sandbox.faults([])
  await open(page)
  await page.locator(sign).waitFor()
})
