import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import type { Expense } from '../src/core/records/expense'
import type { Report } from '../src/core/records/report'
import { openPhone, type Phone } from './app'
import { act } from './desk'
import { saveExpense } from './expense_steps'
import { goHome, homeShows, tap } from './log_in'
import { goBack, openReports, saveReport, typeReport } from './report_steps'

const name = 'Obra de Alzira'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ deviceScaleFactor: 1 })
  await goHome(phone, 'lucia')
})
afterAll(() => phone.close())

const page = () => phone.page.locator('.data-contenido.current')

async function stored(): Promise<{ report: Report; expenses: Expense[] }> {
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

async function takeAction(action: string, comment: string): Promise<void> {
  await page().locator('.js-dropdown').tap()
  await tap(phone.page, action)
  await page().getByLabel('Comentario').fill(comment)
  await tap(phone.page, 'Aceptar')
  // The expenses lie outside the period of the report.
  await phone.page.getByText(/El informe tiene \d avisos/).waitFor()
  await tap(phone.page, 'Continuar')
  await page().locator('.report-head').waitFor()
}

const showsStatus = (status: string) => page().locator('.report-status .row-text', { hasText: status }).waitFor()

test('a report is filled, sent, sent back, corrected, approved and paid', async () => {
  await openReports(phone.page)
  await typeReport(phone.page, name)
  await saveReport(phone.page)
  await phone.page.locator('[data-ruta="report_detail"]').filter({ hasText: name }).waitFor()

  await homeShows(await phone.restart())
  const { expenses }: State = await phone.sandbox.state()
  const isFree = ({ user_id, type_id, report_id, remote_path }: Expense) =>
    user_id === 101 && type_id === 0 && !report_id && !remote_path
  const free = expenses.filter(isFree).slice(0, 2)
  for (const { _id } of free) {
    await phone.page.locator(`[data-ruta="detail"][data-id="${_id}"]`).tap()
    await page().locator('[data-ruta="selectReport"]').tap()
    await phone.page.locator('.report-choice').filter({ hasText: name }).tap()
    await saveExpense(phone)
    await homeShows(await phone.restart())
  }
  expect((await stored()).expenses.map(({ _id }) => _id).sort()).toEqual(free.map(({ _id }) => _id).sort())

  await openReport()
  await takeAction('Enviar', 'Dos cafés')
  await showsStatus('Enviado')

  await approve('marcos', 'Rechazar', 'El segundo fue de 3 €')
  await homeShows(await phone.restart())
  await openReport()
  await showsStatus('Rechazado')
  await tap(phone.page, 'Ver cambios')
  await page().getByText('El segundo fue de 3 €').waitFor()
  expect(await page().locator('.report-history > li').count()).toBe(2)
  await goBack(phone.page)

  await page().locator(`[data-ruta="detail"][data-id="${free[1]!._id}"]`).tap()
  await page().locator('input[name="amount"]').fill('3.00')
  await saveExpense(phone)
  await goBack(phone.page)
  await takeAction('Enviar de nuevo', 'Corregido')
  await showsStatus('Enviado')
  expect((await stored()).expenses.find(({ _id }) => _id === free[1]!._id)?.amount).toBe(3)

  await approve('marcos', 'Aprobar')
  await approve('carmen', 'Aprobar')
  await approve('carmen', 'Pagar')
  await homeShows(await phone.restart())
  await openReport()
  await showsStatus('Pagado')
  expect(await page().locator('.js-dropdown').count()).toBe(0)
  await page().locator(`[data-id="${free[0]!._id}"]`).first().tap()
  await page().locator('[data-form="ticket_data"]').waitFor()
  expect(await page().locator('[data-ruta="saveTicket"]:visible').count()).toBe(0)
}, 120_000)
