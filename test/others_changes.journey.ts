import { pick } from 'lodash-es'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import { openAdvances } from './advance_steps'
import { openPhone, type Phone } from './app'
import { change } from './desk'
import { goHome, openFromMenu, tap } from './log_in'
import { comeToFront, openLink, push } from './messages'
import { openReports } from './report_steps'
import { atRest, pressBack } from './waits'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
})
afterAll(() => phone.close())

type Do = (page: Page) => Promise<unknown>
const onScreen = (selector: string) => `.data-contenido.current ${selector}`
const inSheet = (selector: string) => `.page-in-page ${selector}`

/** A form whose user types a text while somebody at a desk changes the record. */
interface Form {
  person?: string
  /** Of the record: where the service keeps it, and its path in the API. */
  list: 'expenses' | 'reports' | 'advance_payments' | 'advance_payment_lines' | 'users' | 'companies'
  id: string | number
  path: string
  reach: Do
  /** Of a sheet, which its save closes. */
  open?: Do
  /** The field of the form that its user types in, and its button. */
  field: string
  save: string
  /** What the desk makes of the record, anew each time. */
  news: (turn: number) => object
}

const openExpense =
  (id: string): Do =>
  async (page) => {
    await openLink(page, `my/expense/${id}`)
    await page.locator(onScreen(`.js-expense-data-container[data-id="${id}"]`)).waitFor()
  }
const expense = (id: string, news: Form['news']): Form => ({
  list: 'expenses',
  id,
  path: `/api/expenses/${id}`,
  reach: openExpense(id),
  field: onScreen('[name="comments"]'),
  save: onScreen('.button[data-ruta^="save"]'),
  news,
})
const own = (turn: number) => ({ custom_fields: { reason: `Reunión ${turn}`, budget_line: `L-${turn}` } })
const cents = (amount: number) => Math.round(100 * amount) / 100

const reachAdvance: Do = async (page) => {
  await openAdvances(page)
  await page.locator(onScreen('[data-ruta="advance_payment_detail"][data-id="a2"]')).tap()
  await page.locator(onScreen('.advance-head')).waitFor()
}
const editFromMenu: Do = async (page) => {
  await page.locator('.ui-header.active .js-show-context-menu').tap()
  await page.locator('.js-edit-report:visible, .js-edit-advance-payment:visible').tap()
}
const reachProfile: Do = (page) => openFromMenu(page, 'profile')

const forms: Record<string, Form> = {
  receipt: expense('e3', (turn) => ({ amount: 110 * turn, taxes: [{ p: 10, b: 100 * turn }], ...own(turn) })),
  invoice: expense('e33', (turn) => ({ name: `Delta ${turn}`, report_id: turn % 2 ? 'r51' : 'r1', ...own(turn) })),
  'foreign currency': expense('e9', (turn) => ({
    rate_amount: `${100 * turn}`,
    amount: cents((100 * turn) / 0.861539),
  })),
  kilometres: expense('e2', (turn) => ({
    distance: 100 * turn,
    amount: 26 * turn,
    report_id: turn % 2 ? 'r51' : 'r1',
  })),
  allowance: expense('e6', (turn) => ({ report_id: turn % 2 ? 'r1' : 'r51', cost_center_id: 301 + (turn % 2) })),
  report: {
    list: 'reports',
    id: 'r1',
    path: '/api/reports/r1',
    reach: async (page) => {
      await openReports(page)
      await page.locator(onScreen('[data-ruta="report_detail"][data-id="r1"]')).tap()
      await page.locator(onScreen('.report-head')).waitFor()
    },
    open: editFromMenu,
    field: inSheet('[name="comments"]'),
    save: inSheet('.button[data-ruta="saveReport"]'),
    news: (turn) => ({ name: `Diciembre ${turn}`, cost_center_id: 301 + (turn % 2) }),
  },
  advance: {
    list: 'advance_payments',
    id: 'a2',
    path: '/api/advance-payments/a2',
    reach: reachAdvance,
    open: editFromMenu,
    field: inSheet('[name="comments"]'),
    save: inSheet('.button[data-ruta="saveAdvancePayment"]'),
    news: (turn) => ({ name: `Bilbao ${turn}`, date_to: `2027-02-0${turn} 23:59:59` }),
  },
  'line of an advance': {
    list: 'advance_payment_lines',
    id: 'l3',
    path: '/api/advance-payment-lines/l3',
    reach: reachAdvance,
    open: (page) => page.locator(onScreen('[data-id="l3"]')).first().tap(),
    field: inSheet('[name="comments"]'),
    save: inSheet('.button[data-ruta="saveAdvancePaymentLine"]'),
    news: (turn) => ({ name: `Efectivo ${turn}`, amount: 100 * turn }),
  },
  profile: {
    list: 'users',
    id: 101,
    path: '/api/me',
    reach: reachProfile,
    field: onScreen('#user_form [name="name"]'),
    save: '.ui-header.active [data-ruta="saveProfile"]',
    news: (turn) => ({ distance_unit_price: turn / 10 }),
  },
  company: {
    person: 'marcos',
    list: 'companies',
    id: 11,
    path: '/api/companies/11',
    reach: reachProfile,
    field: onScreen('#company_form [name="city"]'),
    save: '.ui-header.active [data-ruta="saveProfile"]',
    news: (turn) => ({ postal_code: `4600${turn}`, fiscal_address: `Calle del Mar, ${turn}` }),
  },
}

/** A message asks for it; no form has to be left for that. */
async function synchronize(page: Page, { person }: Form): Promise<void> {
  const end = page.waitForResponse(/usual-routes/)
  const message = {
    _id: 'sync',
    id: 3001,
    user_id: person === 'marcos' ? 102 : 101,
    notification_type: 4,
    title: '',
    body: '',
    data: {},
  }
  await push(page, message, true)
  await comeToFront(page)
  await end
  await page.locator('.overlay-loader.visibility-h').waitFor({ state: 'attached' })
  await atRest(page)
}

const isExpense = ({ list }: Form) => list === 'expenses'

/** What happens to a form between the first letter in it and its save, once the desk has changed the record. */
const ways: Record<string, { isFor: (form: Form) => boolean; go: (page: Page, form: Form) => Promise<unknown> }> = {
  'stays open': { isFor: () => true, go: synchronize },
  'left and come back to': {
    isFor: isExpense,
    async go(page, form) {
      await synchronize(page, form)
      await openLink(page, 'my/expense/e18')
      await tap(page, 'Salir')
      await page.locator(onScreen('.js-expense-data-container[data-id="e18"]')).waitFor()
      await atRest(page)
      await pressBack(page)
    },
  },
  'drawn anew': {
    isFor: ({ id }) => ['e3', 'e33', 'e9'].includes(String(id)),
    async go(page, form) {
      await synchronize(page, form)
      await page.locator(onScreen('.js-change-ticket-category')).tap()
      await page.locator(inSheet('.tile')).filter({ hasText: 'Aparcamiento' }).first().tap()
    },
  },
  'not synchronized': { isFor: () => true, go: async () => undefined },
}

/** Saves what stands there, and answers every question with yes. */
async function save({ page, sandbox }: Phone, { path, save }: Form): Promise<void> {
  const isSave = (one: { method: string; path: string; status?: number }) =>
    one.method === 'PUT' && one.path === path && one.status !== undefined
  const countSaves = async () => (await sandbox.requests()).filter(isSave).length
  const before = await countSaves()
  await page.locator(save).last().tap()
  const goOn = page.locator('.mensaje [class*="no-check"]')
  while ((await countSaves()) === before) {
    await atRest(page)
    if (await goOn.isVisible()) await goOn.tap()
  }
}

test.each(Object.entries(forms))('a text typed on the form undoes nothing that others change (%s)', async (_, form) => {
  await goHome(phone, form.person ?? 'lucia', { days: 30 })
  const { page, sandbox } = phone
  const held: Record<string, object> = {}
  const wanted: Record<string, object> = {}
  await form.reach(page)
  for (const [turn, [way, { isFor, go }]] of Object.entries(ways).entries()) {
    if (!isFor(form)) continue
    const news = form.news(turn + 1)
    const text = `Typed ${turn}`
    await atRest(page)
    await form.open?.(page)
    await page.locator(form.field).fill(text)
    await change(phone, form.person ?? 'lucia', form.path, news)
    await go(page, form)
    await save(phone, form)
    const state: State = await sandbox.state()
    const records = state[form.list] as unknown as Record<string, unknown>[]
    const record = records.find(({ _id, id }) => [_id, id].includes(form.id))!
    const name = /name="(\w+)"/.exec(form.field)![1]!
    wanted[way] = { ...news, [name]: text }
    held[way] = pick(record, Object.keys(wanted[way]))
  }
  expect(held).toMatchObject(wanted)
})
