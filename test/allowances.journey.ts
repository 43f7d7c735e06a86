import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import { openPhone, type Phone } from './app'
import { goHome, homeShows, tap } from './log_in'
import { openReports, saveReport, typeReport } from './report_steps'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'lucia')
})
afterAll(() => phone.close())

const shown = (selector: string, hasText?: string) =>
  phone.page.locator(`.data-contenido.current ${selector}`, { hasText })

test('an allowance that is recorded without a network, and sent with an answer that is lost, is there once', async () => {
  const { page } = phone
  await phone.context.route(/\/api\//, (route) => route.abort('internetdisconnected'))
  await tap(page, 'Añadir')
  await tap(page, 'Añadir manualmente')
  await shown('.tile', 'Dietas').tap()
  await shown('.tile', 'Media dieta').tap()
  await shown('.js-change-allowance').tap()
  await page.locator('.page-in-page .tile', { hasText: 'Dieta completa' }).tap()
  await shown('.js-change-allowance', 'Dieta completa').waitFor()
  await shown('[name="comments"]').fill('Noche en la obra')
  await shown('[data-ruta="saveTicket"]').tap()
  await shown('.ticket-datos', 'Noche en la obra').getByText('Dieta completa').waitFor()

  await phone.context.unrouteAll()
  const outOfDate = { path: '/api/me/lastSync', status: 200, body: { status: 'ok', data: { is_sync: false } } }
  await phone.sandbox.faults([outOfDate, { method: 'POST', path: '/api/expenses*', drop: 'after', times: 1 }])
  await homeShows(await phone.restart())
  await phone.sandbox.faults([outOfDate])
  await homeShows(await phone.restart())
  const onServer = async () => {
    const { expenses }: State = await phone.sandbox.state()
    return expenses.filter(({ comments }) => comments === 'Noche en la obra')
  }
  await expect.poll(onServer).toMatchObject([{ category_id: 202, amount: 26.67, status_id: 1 }])
})

test('a report is put under a travel, which is found by its code, and stays there', async () => {
  const { page } = phone
  await openReports(page)
  await typeReport(page, 'Oferta de Madrid')
  await page.locator('[data-ruta="selectTravel"]').tap()
  await page.getByLabel('Escribe para buscar').fill('vj-0137')
  await page.getByText('Bilbao: visita de obra').waitFor({ state: 'hidden' })
  await page.locator('.selector-option:visible').tap()
  await saveReport(page)
  await shown('[data-ruta="report_detail"]', 'Oferta de Madrid').tap()
  await page.locator('.ui-header.active [data-type="dots"] button').tap()
  await tap(page, 'Editar informe')
  const travel = page.locator('.page-in-page .field:has([name="travel_id"])')
  await travel.getByText('Madrid: concurso de la estación').waitFor()
  expect(await travel.getByRole('button').count()).toBe(0)
  const { reports }: State = await phone.sandbox.state()
  expect(reports.find(({ name }) => name === 'Oferta de Madrid')?.travel_id).toBe(822)
})
