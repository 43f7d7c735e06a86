/*
 * Walks an approver through the reports, expenses and advances of their team, on one phone shared
 * by the tests. Each test begins with goHome, most of them handing it reports made by waiting, and
 * then works the screens as a finger would. Answers are held or dropped at chosen moments to see
 * what a late or failed one does to a screen that has changed meanwhile. Besides the screens, the
 * tests look at the requests that the service got, at its state and at what is stored on the
 * phone.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import type { Expense } from '../src/core/records/expense'
import type { Report } from '../src/core/records/report'
import { openPhone, type Phone } from './app'
import { goHome, openMenu, tap } from './log_in'
import { confirmAction, goBack, openTeam } from './report_steps'
import { atRest, hold, pressBack } from './waits'

const employee = 121
/**
 * Gives UTC as "YYYY-MM-DD HH:MM:SS": the cut at 19 characters drops the milliseconds and the Z.
 * Two hours before 12:30:05.123 the time part reads 10:30:05.
 */
const time = (hoursAgo: number) =>
  new Date(Date.now() - hoursAgo * 3_600_000).toISOString().slice(0, 19).replace('T', ' ')

/** So many reports that wait for the approver, newer than the sample's, each with an expense; the user's own go between them. */
function waiting(count: number, own = 0): { reports: Partial<Report>[]; expenses: Partial<Expense>[] } {
  // A higher index means an older report. waiting(130, 50) gives the approver the 50 newest, named
  // Obra -49 to Obra 0, and the employee the 130 after them, Obra 1 to Obra 130.
  const reports = Array.from({ length: count + own }, (_, index) => {
    const _id = `r${9000 + index}`
    const user_id = index < own ? 102 : employee
    const name = `Obra ${index - own + 1}`
    const place = { company_id: 11, department_id: 21 }
    return { _id, id: _id, name, user_id, ...place, status_id: 1, workflow_id: 1, history: [], created_at: time(index) }
  })
  // Each expense shares the index of its report, and so its user and its time.
  const expenses = reports.map(({ _id, user_id }, index) => ({
    _id: `e${9000 + index}`,
    id: `e${9000 + index}`,
    report_id: _id,
    user_id,
    company_id: 11,
    department_id: 21,
    type_id: 0,
    status_id: 1,
    category_id: 4,
    name: 'Hostal El Secreto',
    date: time(index),
    amount: 12.5,
    remote_uri: '/api/pictures/e3-0.jpg',
    attachments: [
      {
        id: 'offer',
        type: 'ATTACHMENTS_PDF',
        route: 'papers/offer.pdf',
        bucket: 'one',
        attachment_category: 'GENERIC',
      },
    ],
  }))
  return { reports, expenses }
}

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
})
afterAll(() => phone.close())

const page = () => phone.page.locator('.data-contenido.current')
/**
 * The exact match matters: without it, Obra 1 would also find Obra 13 and Obra 130.
 */
const row = (name: string) =>
  page()
    .locator('.team-row')
    .filter({ has: phone.page.getByText(name, { exact: true }) })

/** The questions for the team's list, as the service has got them. */
const questions = async () =>
  (await phone.sandbox.requests()).filter(({ path, query }) => path === '/api/reports' && query.fields)

test('a list of many pages is read to its end, and stands where it was until one of its reports has moved', async () => {
  // The first page holds nothing but the approver's own.
  await goHome(phone, 'marcos', waiting(130, 50))
  await openTeam(phone.page)
  await row('Obra 1').waitFor()
  // A set, because the same row can be read again after a scroll that moved the list by less than
  // a screen.
  const seen = new Set<string>()
  const readOn = async () => {
    for (const name of await page().locator('.team-row .row-title + .row-note').allTextContents()) seen.add(name)
    await page().evaluate((area) => area.scrollBy(0, area.clientHeight))
    return row('Obra 130').count()
  }
  await expect.poll(readOn).toBe(1)
  // The poll ends on a count taken after the scroll, when the names now in sight have not been
  // read. This last round collects them, Obra 130 included.
  await readOn()
  // The approver's own reports begin with "Obra " as well, so a single one of them in the list
  // would push the number above 130.
  expect([...seen].filter((name) => name.startsWith('Obra '))).toHaveLength(130)
  // A page still loading would add a question after the count is taken and spoil the comparison
  // below.
  await expect.poll(() => page().getByText('Cargando...').count()).toBe(0)
  const asked = (await questions()).length

  await row('Obra 130').scrollIntoViewIfNeeded()
  const top = async () => (await row('Obra 130').boundingBox())?.y
  const before = await top()
  await row('Obra 130').tap()
  await page().locator('.report-head').waitFor()
  await goBack(phone.page)
  // Polled, as the list may need a moment to get back to its place; less than two pixels allows
  // for rounding.
  await expect.poll(async () => Math.abs((await top())! - before!)).toBeLessThan(2)
  // Coming back from a report that was only looked at must not ask the service again.
  expect(await questions()).toHaveLength(asked)

  // A tap that comes too soon after a change of screens would be tried again, with the row elsewhere.
  await atRest(phone.page)
  await row('Obra 130').tap()
  await page().locator('.js-dropdown').tap()
  await tap(phone.page, 'Rechazar')
  await page().getByLabel('Comentario').fill('Falta el tique')
  await confirmAction(phone.page)
  await page().getByText('Rechazado').first().waitFor()
  await goBack(phone.page)
  // The rejection has moved the report, so this time the list has to be fetched anew.
  await expect.poll(async () => (await questions()).length).toBeGreaterThan(asked)
  // Its neighbours are still in sight.
  await expect.poll(async () => Math.abs((await row('Obra 129').boundingBox())!.y - before!)).toBeLessThan(200)
  expect(await row('Obra 130').count()).toBe(0)
})

test('whoever goes on without waiting sees no paper they have left, and learns what has failed', async () => {
  const { reports, expenses } = waiting(2)
  // The first report has been waiting, was refused and waits again, so its history holds more than
  // one step.
  const moves = [1, 3, 1].map((status_id) => ({
    transition: { status_id, phase: { status_id: 0 } },
    created_at: time(9),
  }))
  reports[0]!.history = moves as Report['history']
  await goHome(phone, 'marcos', { reports, expenses })
  await openTeam(phone.page)
  await row('Obra 1').tap()
  await phone.page.locator('.ui-header.active .js-show-context-menu').tap()
  const paper = await hold(phone, { path: '/api/reports/pdf/*' })
  await tap(phone.page, 'Descargar PDF')
  await phone.page.locator('.overlay-loader:not(.visibility-h)').waitFor()
  // The request must be out before the way back, or there would be no late paper to arrive.
  await paper.asked()
  await pressBack(phone.page)
  await row('Obra 1').tap()
  // The paper arrives with the same report open again, so knowing which report is in sight is not
  // enough to tell that its reader had left. The count of pages at the end shows that no window
  // opened for it.
  await paper.letGo()

  // Held first and dropped when let go, so the rejection fails only after the approver has left
  // the form and opened another report.
  const answer = await hold(phone, { path: '/api/reports/*/actions/*', method: 'POST', drop: 'before' })
  await page().locator('.js-dropdown').tap()
  await tap(phone.page, 'Rechazar')
  await page().getByLabel('Comentario').fill('Falta el tique')
  await confirmAction(phone.page)
  await answer.asked()
  await pressBack(phone.page)
  await page().locator('.report-head').waitFor()
  await goBack(phone.page)
  await row('Obra 2').tap()
  await page().locator('.report-head').waitFor()
  await answer.letGo()
  // The failure has to be told here, on the second report, since the form it belongs to is gone.
  await phone.page.getByText(/El servicio no responde/).waitFor()
  expect(phone.pages()).toHaveLength(1)
})

test('a bad line holds nobody on the form of an approval that has arrived, or on an expense', async () => {
  await goHome(phone, 'marcos', waiting(1))
  await openTeam(phone.page)
  await row('Obra 1').tap()
  await page().locator('.js-dropdown').tap()
  await tap(phone.page, 'Aprobar')
  // Set after the form has opened and just before it is confirmed: the approval itself gets
  // through, and only the summary fails.
  await phone.sandbox.faults([{ path: '/api/reports/*/summary', drop: 'before' }])
  await confirmAction(phone.page)
  await page().locator('.report-status', { hasText: 'Aprobado por departamento' }).waitFor()
  // With the approval done there is nothing left for this approver to decide, so the menu of
  // actions must be gone.
  expect(await page().locator('.js-dropdown').count()).toBe(0)
  // Only the first try for the picture fails, which brings up the text to tap; the second try gets
  // it.
  await phone.sandbox.faults([{ path: '/api/pictures/*', drop: 'before', times: 1 }])
  await page().getByText('Hostal El Secreto').tap()
  await page().getByText('Toca para descargar la foto.').tap()
  await page().getByRole('img', { name: 'Ticket' }).waitFor()
  await goBack(phone.page)
  await page().locator('.report-head').waitFor()
})

test('filters narrow the list, whatever signs they hold, and go again', async () => {
  const { reports, expenses } = waiting(3)
  reports[1]!.name = 'Luz & agua 50%'
  await goHome(phone, 'marcos', { reports, expenses })
  await openTeam(phone.page)
  await phone.page.locator('.ui-header.active .js-search-filters').tap()
  const panel = phone.page.locator('.page-in-page')
  // The blanks around the text must be cut off, while & and % must reach the service as they are.
  // An & that is not encoded would end the value and begin another parameter, leaving the name
  // empty.
  await panel.getByLabel('Nombre').fill(' & agua 50% ')
  await panel.getByRole('group', { name: 'Usuario' }).getByRole('button').tap()
  await panel.getByLabel('Escribe para buscar').fill('adela')
  await panel.getByRole('radio', { name: /Adela Montes/ }).tap()
  await panel.getByRole('group', { name: 'Usuario' }).getByText('Adela Montes').waitFor()
  await panel.locator('.button', { hasText: 'Filtrar' }).tap()
  await expect.poll(() => page().locator('.team-row').count()).toBe(1)
  await row('Luz & agua 50%').waitFor()
  // The last question is the one that counts, as the list had already been asked for without
  // filters.
  expect((await questions()).at(-1)!.query).toMatchObject({ name: '& agua 50%', user: String(employee), page: '1' })

  await page().locator('.js-clear-filters').tap()
  await row('Obra 1').waitFor()
  const { query } = (await questions()).at(-1)!
  // Clearing takes away what the panel had added, but the company still goes with the question.
  expect(query).toMatchObject({ company: '11' })
  expect(query).not.toHaveProperty('user')
  expect(query).not.toHaveProperty('status_type')
})

test.each([
  ['the service breaks', { status: 500 }, /Inténtalo de nuevo/],
  ['no answer comes', { drop: 'before' as const }, /filtro más restrictivo/],
  ['the approver has lost their right', { status: 403 }, /no está disponible/],
])('when %s the way leads home', async (_, fault, text) => {
  await goHome(phone, 'marcos', {})
  // Set after home has shown, so that only the team's list meets the fault.
  await phone.sandbox.faults([{ path: '/api/reports', ...fault }])
  await phone.page.locator('.open-aside:visible').first().tap()
  await phone.page.locator('.menu-aside').getByRole('button', { name: 'Mi equipo' }).tap()
  await phone.page.locator('.menu-aside [data-ruta="myTeam"]').tap()
  await phone.page.getByText(text).waitFor()
  await tap(phone.page, 'Ir al inicio')
  await phone.page.getByText(text).waitFor({ state: 'hidden' })
  // Opening an expense shows that home works again, not merely that the message has gone.
  await page().locator('[data-ruta="detail"]').first().tap()
  await page().locator('[data-form="ticket_data"]').waitFor()
})

test('nothing of a colleague stays on the phone, and nobody takes it for their own', async () => {
  await goHome(phone, 'marcos', waiting(1))
  await openTeam(phone.page)
  await row('Obra 1').tap()
  await page().getByText('Hostal El Secreto').tap()
  await page().locator('.attachments-button').tap()
  await phone.page.getByRole('dialog').getByText('offer.pdf').waitFor()
  // The approver may look at a colleague's attachments but must not be offered to delete them.
  expect(await phone.page.getByRole('button', { name: 'Eliminar' }).count()).toBe(0)
  await phone.page.keyboard.press('Escape')
  await goBack(phone.page)
  await phone.page.locator('.ui-header.active .js-show-context-menu').tap()
  await tap(phone.page, 'Ver resumen económico')
  await page().getByText('12,50 €').first().waitFor()
  // Gathers the two lists and every stored key into one text, after a visit to the report, the
  // expense, its attachments and the summary, each of which could have left something behind.
  const kept = await phone.inStore(async ({ files, keyValues }) => {
    const lists = await Promise.all(['tickets', 'reports'].map((name) => files.readJSONFromFile(name)))
    return JSON.stringify([lists, keyValues.keys().map((key) => keyValues.getItem(key))])
  }, undefined)
  // Proves that the text holds the approver's own data; on an empty store the next check would
  // pass without meaning anything.
  expect(kept).toContain('marcos@brisaluz.example')
  expect(kept).not.toMatch(/Hostal El Secreto|Obra 1/)
})

test('a colleague’s expense that comes late stays out of the one that the approver has begun meanwhile', async () => {
  await goHome(phone, 'marcos', waiting(1))
  await openTeam(phone.page)
  await row('Obra 1').tap()
  await page().locator('.report-head').waitFor()
  // The expense needs these fields to open. Holding them lets the approver leave before it has
  // been built.
  const answer = await hold(phone, { path: '/api/entities/*/fields' })
  await page().getByText('Hostal El Secreto').tap()
  await answer.asked()
  await pressBack(phone.page)
  await goBack(phone.page)
  await openMenu(phone.page)
  await phone.page.getByRole('button', { name: 'Todos mis gastos' }).first().tap()
  await tap(phone.page, 'Añadir')
  await tap(phone.page, 'Añadir manualmente')
  await page().locator('.tile').filter({ hasText: 'Aparcamiento' }).tap()
  await page().locator('#business_name').waitFor()

  // The answer for the colleague's expense comes while the form of a new one is open. If it were
  // still acted on, offer.pdf would end up among the attachments of the new one.
  await answer.letGo()
  await atRest(phone.page)
  await page().locator('.attachments-button').tap()
  // The button to add shows that the panel is open and belongs to an expense that can be edited,
  // so the missing offer.pdf is not just a panel not yet drawn.
  await phone.page.locator('.js-add-attachment').waitFor()
  expect(await phone.page.getByText('offer.pdf').count()).toBe(0)
})

test('an advance is looked through and handed over on the approver’s phone', async () => {
  await goHome(phone, 'marcos', {})
  await openTeam(phone.page, 'myTeamAdvancePayments')
  await row('Curso de mareas').tap()
  await page().getByText('Transferencia').tap()
  const sheet = phone.page.locator('.page-in-page')
  // Polled because the field can be on the page before its amount is.
  await expect.poll(() => sheet.getByLabel('Importe total').inputValue()).toBe('260.00')
  // A line of somebody else's advance is for reading only: no field can be changed and nothing
  // offers to save.
  expect(await sheet.locator('input:enabled:visible, [data-ruta="saveAdvancePaymentLine"]').count()).toBe(0)
  await tap(phone.page, 'Cancelar')
  await page().locator('.js-dropdown').tap()
  await tap(phone.page, 'Entregar')
  await confirmAction(phone.page)
  await page().locator('.dropdown-head', { hasText: 'Entregado' }).waitFor()
  const { advance_payments }: State = await phone.sandbox.state()
  // Read from the service, so that the new status is known to have arrived there and not only to
  // be shown on the phone.
  expect(advance_payments.find(({ name }) => name === 'Curso de mareas')?.status_id).toBe(3)
  await goBack(phone.page)
  // Another advance has to show first, as a list still empty would also lack the one handed over.
  await row('Obra de Gandía').waitFor()
  expect(await row('Curso de mareas').count()).toBe(0)
})
