import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import type { Expense } from '../src/core/records/expense'
import { openAdvances, saveButton, typeAdvance, typeLine } from './advance_steps'
import { openPhone, type Phone } from './app'
import { act, nextSecond } from './desk'
import { goHome, homeShows, tap } from './log_in'
import { openLink } from './messages'
import { confirmAction, goBack, openReports, openTeam, saveReport } from './report_steps'
import { codeHere } from './waits'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'lucia')
})
afterAll(() => phone.close())

const page = () => phone.page.locator('.data-contenido.current')
const row = (name: string) => page().locator('[data-ruta="advance_payment_detail"]').filter({ hasText: name })
const showsStatus = (status: string) => page().locator('.dropdown-head', { hasText: status }).waitFor()

const advance = async (id: string) =>
  ((await phone.sandbox.state()) as State).advance_payments.find(({ _id }) => _id === id)!

test('an advance is asked for once, also when its answer is lost', async () => {
  await openAdvances(phone.page)
  await row('Bilbao').tap()
  await showsStatus('Abierto')
  await page().locator('.js-dropdown').tap()
  await tap(phone.page, 'Solicitar')
  const action = { method: 'POST', path: '/api/advance-payments/*/actions/*', times: 1 }
  await phone.sandbox.faults([{ ...action, drop: 'after' }])
  await page().getByLabel('Comentario').fill('Dos noches')
  await confirmAction(phone.page)
  await showsStatus('Solicitado')
  expect(await advance('a2')).toMatchObject({ status_id: 1, history: [{ comment: 'Dos noches' }] })
  // Nobody changes what somebody looks through.
  expect(await phone.page.locator('.js-new-advance-payment-line').isVisible()).toBe(false)
})

test('a link shows an advance as the service has it by now, and without a network as the phone knows it', async () => {
  await act(phone, 'marcos', '/api/advance-payments/a2', 'Rechazar', 'Ve en tren')
  await goBack(phone.page)
  await row('Bilbao').waitFor()
  await codeHere(phone.page)
  await phone.context.setOffline(true)
  await openLink(phone.page, 'my/advance-payment/a2')
  await showsStatus('Solicitado')
  await phone.context.setOffline(false)
  await openLink(phone.page, 'my/advance-payment/a2')
  await showsStatus('Rechazado')
  await tap(phone.page, 'Ver cambios')
  await page().getByText('Ve en tren').waitFor()
  await goBack(phone.page)
  await openLink(phone.page, 'my/advance-payment/a4')
  await phone.page.getByText('este contenido no está disponible').waitFor()
  await homeShows(await phone.restart())
})

const sheet = () => phone.page.locator('.page-in-page')
const save = () => saveButton(phone.page).tap()
const totals = () => page().locator('.facts dd').allTextContents()
const cents = (text: string | null) => Number(text?.replace(/[^\d-]/g, ''))
const available = async () => cents(await page().locator('.amount-large').textContent())

/** The approver has a phone too. */
async function grant(name: string): Promise<void> {
  await nextSecond()
  const other = await phone.beside('marcos')
  await openTeam(other.page, 'myTeamAdvancePayments')
  const there = other.page.locator('.data-contenido.current')
  await there.locator('.team-row').filter({ hasText: name }).tap()
  await there.locator('.facts', { hasText: '299,95 €' }).waitFor()
  await there.locator('.js-dropdown').tap()
  await tap(other.page, 'Entregar')
  await confirmAction(other.page)
  await there.locator('.dropdown-head', { hasText: 'Entregado' }).waitFor()
}

test('an advance of euros and dollars is asked for, granted and set against a report, to the cent', async () => {
  const name = 'Feria de Chicago'
  await openAdvances(phone.page)
  const before = await available()
  await typeAdvance(phone.page, name)
  await save()
  await typeLine(phone.page, 'Taxis', '99.95')
  await save()
  await page().locator('.facts').waitFor()
  expect(await totals()).toEqual(['99,95 €', '99,95 €'])

  await phone.page.locator('.js-new-advance-payment-line').tap()
  await typeLine(phone.page, 'Comidas', '220', '1.1')
  await save()
  await page().getByText('Comidas').waitFor()
  expect(await totals()).toEqual(['299,95 €', '299,95 €'])

  await page().locator('.js-dropdown').tap()
  await tap(phone.page, 'Solicitar')
  await confirmAction(phone.page)
  await showsStatus('Solicitado')
  const { reports, expenses, payment_methods }: State = await phone.sandbox.state()
  await grant(name)
  await homeShows(await phone.restart())
  await openAdvances(phone.page)
  await expect.poll(available).toBe(before + 299_95)

  const report = reports.find((one) => one._id === 'r1')!
  await openReports(phone.page)
  await phone.page.locator(`[data-ruta="report_detail"][data-id="${report._id}"]`).tap()
  await page().locator('.report-head').waitFor()
  await phone.page.locator('.ui-header.active .js-show-context-menu').tap()
  await tap(phone.page, 'Editar informe')
  await sheet().locator('[data-ruta="selectAdvancePayment"]').tap()
  await phone.page.locator('.mensaje').getByText(name).tap()
  await saveReport(phone.page)
  await phone.page.getByText('Informe actualizado').waitFor()

  const isPaidBack = ({ payable, payment_method_id }: Expense) =>
    payable ?? payment_methods.find(({ id }) => id === payment_method_id)?.is_payable ?? true
  const spent = expenses
    .filter((one) => one.report_id === report._id && isPaidBack(one))
    .reduce((sum, { amount }) => sum + Math.round(amount * 100), 0)
  expect(spent).toBeGreaterThan(0)
  await homeShows(await phone.restart())
  await openAdvances(phone.page)
  await expect.poll(available).toBe(before + 299_95 - spent)
  await row(name).tap()
  await showsStatus('Entregado')
  expect((await totals()).map(cents)).toEqual([299_95, 299_95 - spent])
})
