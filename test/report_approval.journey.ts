/*
 * Follows one report through its whole course on two phones: its owner fills and sends it, the
 * approver sends it back, the owner corrects it, and after two approvals it is paid. What the
 * screens show is compared with the sandbox's state, which is searched by the report's name. Steps
 * by a third person go through act, without a phone of their own. The single test is one chain, in
 * which later steps need the status left by earlier ones.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import type { Expense } from '../src/core/records/expense'
import type { Report } from '../src/core/records/report'
import { openPhone, type Phone } from './app'
import { act, nextSecond } from './desk'
import { saveExpense } from './expense_steps'
import { goHome, homeShows, scrollToEnd, tap } from './log_in'
import { comeToFront } from './messages'
import { confirmAction, goBack, openReports, openTeam, saveReport, typeReport } from './report_steps'

const name = 'Obra de Alzira'

let phone: Phone
/** In the hands of the approver. */
let other: Phone
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'lucia')
  other = await phone.beside('marcos')
})
afterAll(() => phone.close())

/**
 * The default is looked up at each call, so this can be defined before beforeAll has opened the
 * phone. The class current keeps other screens in the page out of the search.
 */
const page = ({ page } = phone) => page.locator('.data-contenido.current')

async function stored(): Promise<{ report: Report; expenses: Expense[] }> {
  // Needs the report to be saved already; before that, find gives undefined and reading its _id
  // throws.
  const { reports, expenses }: State = await phone.sandbox.state()
  const report = reports.find((one) => one.name === name)!
  return { report, expenses: expenses.filter(({ report_id }) => report_id === report._id) }
}

const approve = async (person: string, action: string, comment?: string) =>
  act(phone, person, `/api/reports/${(await stored()).report._id}`, action, comment)

async function openReport(): Promise<void> {
  await openReports(phone.page)
  await phone.page.locator('[data-ruta="report_detail"]').filter({ hasText: name }).tap()
  await page().locator('.report-head').waitFor()
}

/**
 * Ends on the report's head again, ready for showsStatus. It counts on the warnings being shown,
 * which here happens for refusing as well as for sending and approving.
 */
async function takeAction(action: string, comment: string, at = phone): Promise<void> {
  await nextSecond()
  await page(at).locator('.js-dropdown').tap()
  await tap(at.page, action)
  await page(at).getByLabel('Comentario').fill(comment)
  await confirmAction(at.page)
  // The expenses lie outside the period of the report.
  await at.page.getByText(/El informe tiene \d avisos/).waitFor()
  await tap(at.page, 'Continuar')
  await page(at).locator('.report-head').waitFor()
}

const showsStatus = (status: string, at = phone) =>
  page(at).locator('.report-status .row-text', { hasText: status }).waitFor()

/** Somebody takes their phone up again, and sees that so many messages wait. */
async function finds(messages: number, { page } = phone): Promise<void> {
  await comeToFront(page)
  await expect.poll(() => page.locator('#notifications-badge-side-menu').textContent()).toBe(String(messages))
}

async function openTeamReport(): Promise<void> {
  await openTeam(other.page)
  await page(other).locator('.team-row').filter({ hasText: name }).tap()
  await page(other).locator('.report-head').waitFor()
}

test('a report is filled, sent, sent back, corrected, approved and paid', async () => {
  await openReports(phone.page)
  await typeReport(phone.page, name)
  await saveReport(phone.page)
  await phone.page.locator('[data-ruta="report_detail"]').filter({ hasText: name }).waitFor()

  await homeShows(await phone.restart())
  const { expenses }: State = await phone.sandbox.state()
  const isFree = ({ user_id, type_id, report_id }: Expense) => user_id === 101 && type_id === 0 && !report_id
  const hasReceipt = ({ remote_path }: Expense) => Boolean(remote_path)
  // The order counts: free[0] has a receipt, whose picture the approver looks at later, and
  // free[1] has none and gets its amount corrected.
  const free = [hasReceipt, (one: Expense) => !hasReceipt(one)].map(
    (wanted) => expenses.filter(isFree).find(wanted) as Expense,
  )
  for (const { _id } of free) {
    const row = phone.page.locator(`[data-ruta="detail"][data-id="${_id}"]`)
    // The row may not be in the list yet, so the list is scrolled to its end again until the row
    // is there.
    await expect.poll(() => scrollToEnd(phone.page).then(() => row.count())).toBe(1)
    await row.tap()
    await page().locator('[data-ruta="selectReport"]').tap()
    await phone.page.locator('.report-choice').filter({ hasText: name }).tap()
    await saveExpense(phone)
    await homeShows(await phone.restart())
  }
  expect((await stored()).expenses.map(({ _id }) => _id).sort()).toEqual(free.map(({ _id }) => _id).sort())

  await openReport()
  await takeAction('Enviar', 'Dos cafés')
  await showsStatus('Enviado')

  await finds(1, other)
  await openTeamReport()
  await page(other).locator(`[data-id="${free[0]!._id}"]`).tap()
  const receipt = page(other).locator('.ticket_img')
  // A picture that has not loaded has a natural width of 0.
  await expect.poll(() => receipt.evaluate((picture: HTMLImageElement) => picture.naturalWidth)).toBeGreaterThan(100)
  // The approver may look at the expense but finds nothing to fill in, save or delete.
  expect(await page(other).locator('input:enabled:visible, [data-ruta="saveTicket"], .delete-ticket').count()).toBe(0)
  await goBack(other.page)
  await takeAction('Rechazar', 'El segundo fue de 3 €', other)
  await showsStatus('Rechazado', other)
  await goBack(other.page)

  await finds(9)
  await homeShows(await phone.restart())
  await openReport()
  await showsStatus('Rechazado')
  await tap(phone.page, 'Ver cambios')
  await page().getByText('El segundo fue de 3 €').waitFor()
  // The sending and the refusal.
  expect(await page().locator('.report-history > li').count()).toBe(2)
  await goBack(phone.page)

  await page().locator(`[data-ruta="detail"][data-id="${free[1]!._id}"]`).tap()
  await page().locator('input[name="amount"]').fill('3.00')
  await saveExpense(phone)
  await goBack(phone.page)
  await takeAction('Enviar de nuevo', 'Corregido')
  await showsStatus('Enviado')
  // The form was given '3.00'; the service holds the number 3.
  expect((await stored()).expenses.find(({ _id }) => _id === free[1]!._id)?.amount).toBe(3)

  await finds(2, other)
  await openTeamReport()
  await takeAction('Aprobar', 'Gracias', other)
  await showsStatus('Aprobado por departamento', other)
  await goBack(other.page)
  // The approval by marcos was the department's; the one by carmen completes it.
  await approve('carmen', 'Aprobar')
  await finds(2, other)
  await openTeam(other.page)
  await page(other).locator('.js-clear-filters').tap()
  // The plain word would also match 'Aprobado por departamento', so the pattern wants it at the
  // end of a line.
  await page(other)
    .locator('.team-row')
    .filter({ hasText: name })
    .filter({ hasText: /Aprobado$/m })
    .waitFor()

  await approve('carmen', 'Pagar')
  await homeShows(await phone.restart())
  await openReport()
  await showsStatus('Pagado')
  // Once paid, the report offers no further action, and its expense opens without a button to
  // save.
  expect(await page().locator('.js-dropdown').count()).toBe(0)
  await page().locator(`[data-id="${free[0]!._id}"]`).first().tap()
  await page().locator('[data-form="ticket_data"]').waitFor()
  expect(await page().locator('[data-ruta="saveTicket"]:visible').count()).toBe(0)
})
