/*
 * Works out anew, from the sandbox's state, what each report costs and what is paid back, and
 * compares it with what the app shows in its list, report and summary. groupsOf does the
 * calculation in whole cents, sumsBy writes its results as the app would, and amountsIn collects
 * the amounts on the screen in the same shape. The later tests save new reports despite faults and
 * read reports without a network; the last one needs a report saved before it.
 */
import { groupBy, mapValues, sumBy } from 'lodash-es'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import type { Category } from '../src/core/records/category'
import type { Expense } from '../src/core/records/expense'
import type { Report } from '../src/core/records/report'
import { openPhone, type Phone } from './app'
import { goHome, tap } from './log_in'
import { goBack, openReports, saveReport, typeReport } from './report_steps'
import { codeHere } from './waits'

const lucia = 101
/**
 * The two 3s belong to different fields: CANCELLED is a status_id of an expense, APPROVED the
 * type_id of a report's status. The other two are type_ids of expenses.
 */
const [CANCELLED, MILEAGE, ALLOWANCE, APPROVED] = [3, 2, 4, 3]

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'lucia')
})
afterAll(() => phone.close())

const rows = () => phone.page.locator('[data-ruta="report_detail"]')

/**
 * Rounding is needed because 19.99 * 100 gives 1998.9999999999998; whole cents then add up
 * exactly.
 */
const cents = (amount: unknown) => Math.round(Number(amount) * 100)
/**
 * 123405 becomes '1234,05 €', with no mark for thousands. Takes whole cents, not below zero.
 */
const asText = (sum: number) => `${Math.trunc(sum / 100)},${String(sum % 100).padStart(2, '0')} €`

/** The app has its own words for the usual categories and ways to pay. */
const words: Record<string, string | undefined> = {
  'Alquiler vehículo': 'Alquiler de vehículo',
  'tarjeta-gas': 'tarjeta de combustible',
}
const shown = (name: string) => words[name] ?? name

/** A day's expenses of one category. */
interface Group {
  day: string
  name: string
  spent: number
  /**
   * What counts as paid back, in cents and before any limit.
   */
  payable: number
  /** Of that no more than the category allows, by the terms of the approval if there was one. */
  paid: number
}

function groupsOf(report: Report, expenses: Expense[], state: State): Group[] {
  const all: Category[] = state.categories.flatMap((one) => [one, ...(one.children ?? [])])
  const isApproved = state.report_statuses.find(({ id }) => id === report.status_id)?.type_id === APPROVED
  // For an approved report the limits kept in it go before those the categories have now.
  const fixed = isApproved ? report.tariff?.categories : undefined
  // The expense's own word goes first, then that of its way to pay; if neither says anything, it
  // is paid back.
  const isPaidBack = ({ payable, payment_method_id }: Expense) =>
    payable ?? state.payment_methods.find(({ id }) => id === payment_method_id)?.is_payable ?? true
  const sum = (group: Expense[]) => sumBy(group, ({ amount }) => cents(amount))

  // Mileage of one day makes one group whatever its category_id; other expenses are parted by
  // category.
  const groups = groupBy(expenses, ({ date, type_id, category_id }) =>
    [date?.slice(0, 10), type_id === MILEAGE || category_id].join(),
  )
  return Object.values(groups).map((group) => {
    const { date, type_id, category_id } = group[0]!
    const category = type_id === MILEAGE ? undefined : all.find(({ id }) => id === category_id)
    const allowance = state.allowances.find(({ id }) => id === category_id)
    // If the approved limits hold any entry, a category absent from them has no limit, and its
    // present tariff is not consulted. Mileage is given no category here and so gets no limit.
    const limit = (fixed?.length ? fixed.find(({ id }) => id === category?.id) : category?.tariffs?.[0])?.pivot
    const counted = group.filter(isPaidBack)
    const payable = sum(counted)
    // With a limit of 50 and 30 spent, payable is 3000 and most 5000: paid is 5000 if pay_max is
    // 1, else 3000. With 60 spent both ways give 5000. If nothing in the group is paid back, most
    // is 0 as well, so the full limit is not paid either.
    const most = limit && counted.length > 0 ? cents(limit.max_amount) : payable
    return {
      day: date!.slice(0, 10),
      name: type_id === MILEAGE ? 'Kilómetros' : shown((category ?? allowance)?.name ?? 'Otros'),
      spent: sum(group),
      payable,
      paid: limit?.pay_max === 1 ? most : Math.min(payable, most),
    }
  })
}

/** The sums of groups that have something in common, as the app writes them. */
const sumsBy = <Field extends keyof Group>(groups: Group[], common: Field, ...amounts: (keyof Group)[]) =>
  mapValues(groupBy(groups, common), (some) => amounts.map((amount) => asText(sumBy(some, amount))))

/** The amounts in each of some elements, by the element's name. */
const amountsIn = async (selector: string, name: string): Promise<Record<string, string[]>> =>
  Object.fromEntries(
    await phone.page.locator(`.data-contenido.current ${selector}`).evaluateAll(
      (all, name) =>
        all.map((element) => {
          // An empty name means that the element's data-id serves as its key, as with the days.
          // Soft hyphens are dropped from the key below, since they would make equal names differ.
          const text = name ? element.querySelector(name)?.textContent : (element as HTMLElement).dataset.id
          return [text?.trim().replaceAll('\u00ad', ''), element.textContent?.match(/[\d,]+ €/g)]
        }),
      name,
    ),
  )

test('each report says to the cent what was spent and what is paid back', async () => {
  const state: State = await phone.sandbox.state()
  await openReports(phone.page)
  const ids = await rows().evaluateAll((all) => all.map(({ dataset }) => dataset.id!))
  const own = state.reports.filter(({ user_id, company_id }) => user_id === lucia && company_id === 11)
  // Sorted on both sides, as it matters here which reports are listed and not in what order.
  expect([...ids].sort()).toEqual(own.map(({ _id }) => _id).sort())

  const page = phone.page.locator('.data-contenido.current')
  for (const id of ids) {
    const report = own.find(({ _id }) => _id === id)!
    const expenses = state.expenses.filter((one) => one.report_id === id && one.status_id !== CANCELLED)
    const groups = groupsOf(report, expenses, state)
    const [total, paid] = [asText(sumBy(groups, 'spent')), asText(sumBy(groups, 'paid'))]
    const row = phone.page.locator(`[data-ruta="report_detail"][data-id="${id}"]`)
    expect(await row.locator('.amount').textContent()).toBe(total)
    await row.tap()
    await page.locator('.report-head').waitFor()
    expect(await page.locator('.amount-large').textContent()).toBe(total)
    expect(await page.locator('.report-payable').textContent()).toBe(paid)

    await phone.page.locator('.ui-header.active .js-show-context-menu').tap()
    await phone.page.locator('[data-ruta="reportSummary"]').tap()
    await page.locator('.summary-head').waitFor()
    // The same class shows the sum spent in the report but the sum paid back in the summary.
    expect(await page.locator('.amount-large').textContent()).toBe(paid)
    expect(await amountsIn('.summary-day', '')).toEqual(sumsBy(groups, 'day', 'spent', 'paid'))

    await page.getByRole('tab', { name: 'Resumen económico' }).tap()
    // The part by way of payment leaves out mileage and allowances, which the other parts include.
    const bought = expenses.filter(({ type_id }) => type_id !== MILEAGE && type_id !== ALLOWANCE)
    const byMethod = groupBy(bought, ({ payment_method }) => shown(payment_method!))
    expect(await amountsIn('.summary-part .card > div', 'dt')).toEqual(
      mapValues(byMethod, (some) => [asText(sumBy(some, ({ amount }) => cents(amount)))]),
    )
    expect(await amountsIn('.summary-category', 'h3')).toEqual(sumsBy(groups, 'name', 'spent', 'payable', 'paid'))
    await goBack(phone.page)
    await page.locator('.report-head').waitFor()
    await goBack(phone.page)
    await row.waitFor()
  }
})

/** Markup to whoever decodes it once too often. */
const lost = 'its answer is lost "&lt;b&gt;"'

test.each([
  [lost, { drop: 'after' as const }, true],
  ['it never arrives', { drop: 'before' as const }, true],
  ['the service breaks', { status: 500 }, true],
  ['the token has expired', { status: 401 }, false],
])('a new report is there once when %s', async (name, fault, isSavedAgain) => {
  await phone.sandbox.faults([{ method: 'POST', path: '/api/reports', times: 1, ...fault }])
  await typeReport(phone.page, name)
  await saveReport(phone.page)
  // With 'after' the service already has the report when the error shows, and saving again must
  // not add a second. An expired token asks for no second tap.
  if (isSavedAgain) {
    await phone.page.locator('.mensaje').getByText('Error').waitFor()
    await saveReport(phone.page)
  }
  await rows().filter({ hasText: name }).waitFor()
  const { reports }: State = await phone.sandbox.state()
  expect(reports.filter((report) => report.name === name)).toHaveLength(1)
})

test('without a network reports can be read, and nobody types one in vain', async () => {
  await codeHere(phone.page)
  await phone.context.setOffline(true)
  await phone.page.locator('.js-new-report').tap()
  await phone.page.getByText('Esta función solo está disponible con conexión').waitFor()
  expect(await phone.page.getByLabel('Nombre del informe').isVisible()).toBe(false)
  // What the phone knows of the company's workflows says what comes next.
  await rows().filter({ hasText: lost }).tap()
  // The name stands in the header exactly as it was typed, its entities undecoded.
  await phone.page.locator('.ui-header.active .miga-current').getByText(lost, { exact: true }).waitFor()
  await phone.page.locator('.js-dropdown').tap()
  await tap(phone.page, 'Enviar')
  await phone.page.getByText('Esta función solo está disponible con conexión').waitFor()
  expect(await phone.page.getByLabel('Comentario').count()).toBe(0)
  await goBack(phone.page)

  await phone.page.locator('[data-ruta="report_detail"][data-id="r2"]').tap()
  await phone.page.locator('.ui-header.active .js-show-context-menu').tap()
  await tap(phone.page, 'Ver resumen económico')
  // Who can't see the bars hears what they say.
  const days = phone.page.getByRole('button', { name: /Importe registrado [\d,]+ € Importe estimado a pagar [\d,]+ €/ })
  await days.first().tap()
  await phone.page.getByRole('heading', { name: 'Resumen por categoría' }).waitFor()
  await phone.context.setOffline(false)
})
