import { groupBy, sumBy } from 'lodash-es'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import type { Category } from '../src/core/records/category'
import type { Expense } from '../src/core/records/expense'
import type { Report } from '../src/core/records/report'
import { openPhone, type Phone } from './app'
import { homeShows, logIn, tap } from './log_in'

const lucia = 101
const [CANCELLED, MILEAGE, APPROVED] = [3, 2, 3]

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ deviceScaleFactor: 1 })
  await phone.renew()
  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)
  await tap(phone.page, 'Entendido')
})
afterAll(() => phone.close())

const rows = () => phone.page.locator('[data-ruta="report_detail"]')

async function openReports(): Promise<void> {
  await phone.page.locator('.open-aside:visible').first().tap()
  await phone.page.locator('.menu-aside [data-ruta="reports"]').tap()
  await rows().first().waitFor()
}

const cents = (amount: unknown) => Math.round(Number(amount) * 100)
const asText = (sum: number) => `${Math.trunc(sum / 100)},${String(sum % 100).padStart(2, '0')} €`

/** What the employee gets back: no more a day than a category allows, by the terms of the approval if there was one. */
function payable(report: Report, expenses: Expense[], { categories, report_statuses, payment_methods }: State): number {
  const all: Category[] = categories.flatMap((one) => [one, ...(one.children ?? [])])
  const isApproved = report_statuses.find(({ id }) => id === report.status_id)?.type_id === APPROVED
  const counted = expenses.filter(({ payable: own, payment_method_id }) => {
    const method = payment_methods.find(({ id }) => id === payment_method_id)
    return own ?? method?.is_payable ?? true
  })
  const groups = groupBy(counted, ({ date, type_id, category_id }) =>
    type_id === MILEAGE ? 'kilometres' : `${date?.slice(0, 10)} ${category_id}`,
  )
  return sumBy(Object.entries(groups), ([key, group]) => {
    const id = Number(key.split(' ')[1])
    const fixed = isApproved ? report.tariff?.categories : undefined
    const limit = fixed?.length
      ? fixed.find((one) => one.id === id)?.pivot
      : all.find((one) => one.id === id)?.tariffs?.[0]?.pivot
    const sum = sumBy(group, ({ amount }) => cents(amount))
    if (key === 'kilometres' || !limit) return sum
    return limit.pay_max === 1 ? cents(limit.max_amount) : Math.min(sum, cents(limit.max_amount))
  })
}

test('each report says to the cent what was spent and what is paid back', async () => {
  const state: State = await phone.sandbox.state()
  await openReports()
  const ids = await rows().evaluateAll((all) => all.map(({ dataset }) => dataset.id!))
  const own = state.reports.filter(({ user_id, company_id }) => user_id === lucia && company_id === 11)
  expect([...ids].sort()).toEqual(own.map(({ _id }) => _id).sort())

  for (const id of ids) {
    const report = own.find(({ _id }) => _id === id)!
    const expenses = state.expenses.filter((one) => one.report_id === id && one.status_id !== CANCELLED)
    const total = asText(sumBy(expenses, ({ amount }) => cents(amount)))
    const row = phone.page.locator(`[data-ruta="report_detail"][data-id="${id}"]`)
    expect(await row.locator('.amount').textContent()).toBe(total)
    await row.tap()
    const page = phone.page.locator('.data-contenido.current')
    await page.locator('.report-head').waitFor()
    expect(await page.locator('.amount-large').textContent()).toBe(total)
    expect(await page.locator('.report-payable').textContent()).toBe(asText(payable(report, expenses, state)))
    await phone.page.locator('.ui-header.active .btn-back').tap()
    await row.waitFor()
  }
})

async function typeReport(name: string): Promise<void> {
  const { page } = phone
  await page.locator('.js-new-report').tap()
  await page.getByLabel('Nombre del informe').fill(name)
  for (const date of ['date_from', 'date_to']) {
    await page.locator(`.page-in-page input[name="${date}"] + input`).tap()
    await page.locator('.flatpickr-calendar.open .flatpickr-day.today').tap()
    await page.locator('.flatpickr-calendar.open').waitFor({ state: 'detached' })
  }
}

const save = () => phone.page.locator('.page-in-page .button[data-ruta="saveReport"]').tap()

/** Markup to whoever decodes it once too often. */
const lost = 'its answer is lost "&lt;b&gt;"'

test.each([
  [lost, { drop: 'after' as const }, true],
  ['it never arrives', { drop: 'before' as const }, true],
  ['the service breaks', { status: 500 }, true],
  ['the token has expired', { status: 401 }, false],
])('a new report is there once when %s', async (name, fault, isSavedAgain) => {
  await phone.sandbox.faults([{ method: 'POST', path: '/api/reports', times: 1, ...fault }])
  await typeReport(name)
  await save()
  if (isSavedAgain) {
    await phone.page.locator('.mensaje').getByText('Error').waitFor()
    await save()
  }
  await rows().filter({ hasText: name }).waitFor()
  const { reports }: State = await phone.sandbox.state()
  expect(reports.filter((report) => report.name === name)).toHaveLength(1)
})

test('without a network reports can be read, and nobody types one in vain', async () => {
  await phone.context.setOffline(true)
  await phone.page.locator('.js-new-report').tap()
  await phone.page.getByText('Esta función solo está disponible con conexión').waitFor()
  expect(await phone.page.getByLabel('Nombre del informe').isVisible()).toBe(false)
  // What the phone knows of the company's workflows says what comes next.
  await rows().filter({ hasText: lost }).tap()
  await phone.page.locator('.ui-header.active .miga-current').getByText(lost, { exact: true }).waitFor()
  await phone.page.locator('.js-dropdown').tap()
  await phone.page.getByRole('button', { name: 'Enviar' }).waitFor()
  await phone.context.setOffline(false)
})
