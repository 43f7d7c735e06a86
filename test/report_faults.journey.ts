/*
 * Checks that a report is sent once, and that deleting it ends well, when requests or their
 * answers go wrong. The setup makes a report with one expense for each mishap and for each of the
 * two deletion tests, so that no test meets a report changed by another. Faults are arranged in
 * the sandbox just before the step they are to hit. The tests start on the list of reports, so one
 * that opens a report has to come back if others follow.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Fault } from '../sandbox/faults'
import type { State } from '../sandbox/state'
import type { Report } from '../src/core/records/report'
import { openPhone, type Phone } from './app'
import { goHome, tap } from './log_in'
import { confirmAction, goBack, openReports } from './report_steps'

/** What happens to the requests for an action, and whether its user is asked to try once more. */
const mishaps: Record<string, { faults: Partial<Fault>[]; isTakenAgain: boolean }> = {
  'its answer is lost': { faults: [{ drop: 'after' }], isTakenAgain: false },
  'its answer comes too late': { faults: [{ hold: true }], isTakenAgain: false },
  'it never arrives': { faults: [{ drop: 'before' }], isTakenAgain: true },
  'the service breaks': { faults: [{ status: 500 }], isTakenAgain: true },
  'the line is gone with its answer': {
    faults: [{ drop: 'after' }, { method: 'GET', path: '/api/reports/*', drop: 'before', times: 2 }],
    isTakenAgain: true,
  },
  'a slow service carries it out between the second look for it and the second try': {
    faults: [
      { drop: 'after' },
      { method: 'GET', path: '/api/reports/*', status: 200, body: { status: 'ok', data: [] }, times: 4 },
    ],
    isTakenAgain: true,
  },
}
/**
 * The place in this list gives the ids: the six mishaps have n0 to n5 with x0 to x5, 'deleted' has
 * n6 and 'protected' n7.
 */
const names = [...Object.keys(mishaps), 'deleted', 'protected']

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  // Report r1 and an expense of it serve as patterns; they are read before goHome brings in the
  // copies.
  const { reports, expenses }: State = await phone.sandbox.state()
  const open = reports.find(({ _id }) => _id === 'r1')!
  const expense = expenses.find(({ report_id, type_id }) => report_id === 'r1' && type_id === 0)!
  await goHome(phone, 'lucia', {
    reports: names.map((name, index) => ({ ...open, _id: `n${index}`, id: `n${index}`, name })),
    expenses: names.map((name, index) => ({
      ...expense,
      _id: `x${index}`,
      id: `x${index}`,
      name,
      report_id: `n${index}`,
      alerts: [],
      // A hired car has to be in a report.
      ...(name === 'protected' && { category_id: 7, type_id: 1 }),
    })),
  })
  await openReports(phone.page)
})
afterAll(() => phone.close())

/** Runs in the page. The question before the action has its time. */
function giveUpSoon(): void {
  const timeout = AbortSignal.timeout.bind(AbortSignal)
  // The first call keeps its own time and puts a second version in place. That one restores the
  // real function and gives 1000 ms whatever it was asked for, so the second call is cut short and
  // later ones are normal again.
  AbortSignal.timeout = (time) => {
    AbortSignal.timeout = () => {
      AbortSignal.timeout = timeout
      return timeout(1000)
    }
    return timeout(time)
  }
}

const page = () => phone.page.locator('.data-contenido.current')
const row = (name: string) => page().locator('.swipe-strip', { has: phone.page.getByText(name, { exact: true }) })
const stored = async (name: string): Promise<Report | undefined> =>
  (await phone.sandbox.state()).reports.find((report: Report) => report.name === name)

test.each(Object.entries(mishaps))('a report is sent once when %s', async (name, { faults, isTakenAgain }) => {
  await row(name).locator('.row').tap()
  await page().locator('.js-dropdown').tap()
  await tap(phone.page, 'Enviar')
  // The first fault is for the sending itself and is filled up with its method, path and count;
  // those after it are taken as they are.
  const [ofAction, ...others] = faults
  const action = { method: 'POST', path: '/api/reports/*/actions/*', times: 1 }
  // Set after the report has been opened, so that opening it uses up none of the counted answers.
  await phone.sandbox.faults([{ ...action, ...ofAction }, ...(others as Fault[])])
  if (ofAction?.hold) await phone.page.evaluate(giveUpSoon)
  await page().getByLabel('Comentario').fill('Todo listo')
  await confirmAction(phone.page)
  if (isTakenAgain) {
    await phone.page.locator('.mensaje').getByText('Error').waitFor()
    expect(await page().getByLabel('Comentario').inputValue()).toBe('Todo listo')
    await phone.page.locator('.mensaje').getByText('Error').waitFor({ state: 'hidden' })
    await confirmAction(phone.page)
  }
  await page().locator('.report-status', { hasText: 'Enviado' }).waitFor()
  // toMatchObject wants arrays of equal length, so a second sending would show as a second entry.
  expect(await stored(name)).toMatchObject({ status_id: 1, history: [{ comment: 'Todo listo' }] })
  await goBack(phone.page)
  await row(name).getByText('Enviado').waitFor()
})

/**
 * Leaves the question open, for the caller to accept or cancel.
 */
async function askToDelete(name: string): Promise<void> {
  await row(name).locator('.row').tap()
  await page().locator('.report-head').waitFor()
  await phone.page.locator('.ui-header.active .js-show-context-menu').tap()
  await phone.page.locator('.js-context-menu .js-delete-report').tap()
}

test('a report whose deletion seemed to fail can be deleted, and its expense stays', async () => {
  await phone.sandbox.faults([{ method: 'DELETE', path: '/api/reports/*', drop: 'after', times: 1 }])
  await askToDelete('deleted')
  await tap(phone.page, 'Aceptar')
  await phone.page.locator('.mensaje').getByText('Error').waitFor()
  // This answers the error message; the one after choosing to delete again answers the question.
  await tap(phone.page, 'Aceptar')
  await phone.page.locator('.mensaje').getByText('Error').waitFor({ state: 'hidden' })
  await phone.page.locator('.ui-header.active .js-show-context-menu').tap()
  await phone.page.locator('.js-context-menu .js-delete-report').tap()
  // By now the service has no such report, and the app must still take it off its list.
  await tap(phone.page, 'Aceptar')
  await row('protected').waitFor()
  expect(await row('deleted').count()).toBe(0)
  const expenses = await phone.inStore(({ files }) => files.readJSONFromFile<{ name: string }[]>('tickets'), undefined)
  expect(expenses.find(({ name }) => name === 'deleted')).toMatchObject({ report_id: null })
})

test('a report stays with an expense that must be in one', async () => {
  await askToDelete('protected')
  await phone.page.locator('.protected-expenses').getByText('protected').waitFor()
  await tap(phone.page, 'Cancelar')
  expect(await stored('protected')).toBeDefined()
})
