import { omit, sortBy } from 'lodash-es'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { State } from '../sandbox/state'
import type { Expense } from '../src/core/records/expense'
import type { Phone } from './app'
import type { Waiting } from './waiting_expenses'
import { codeHere } from './waits'

const byName = (expenses: Expense[]) => sortBy(expenses, 'name')
const ids = (expenses: Expense[]) => expenses.map(({ _id }) => _id).sort()
/** What the service does not set itself. */
const content = ({ alerts, ...expense }: Expense) => ({
  ...omit(expense, ['_id', 'status_id', 'unsync', 'images', 'remote_path', 'remote_uri']),
  alerts: (alerts ?? []).map(({ alert_types_company_id }) => ({ alert_types_company_id })),
})

/** As the menu's button does. */
export const synchronize = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const button = document.createElement('button')
    button.dataset.ruta = 'synchronize'
    document.querySelector('.app')?.append(button)
    button.click()
  })

/** Whoever asks last has their turn when all others are done. */
export const synchronizationsEnd = (phone: Phone): Promise<void> =>
  phone.inStore(({ inTurnToSend }) => inTurnToSend(async () => {}), undefined)

/** Everything has arrived, and nothing twice: phone and service hold the same, each picture with its expense. */
export async function expectEachOnce(phone: Phone, user: number, { toSend, heldBack, pictures }: Waiting) {
  // A start sends what waits behind its first screen. A tap that comes before the app's code has its turn later.
  await codeHere(phone.page)
  await synchronize(phone.page)
  await synchronizationsEnd(phone)
  const series = new Set(toSend.map(({ name }) => name?.split(' ')[0]))
  const ofSeries = (list: Expense[]) => byName(list.filter(({ name }) => series.has(name?.split(' ')[0])))
  const onPhone = await phone.inStore(({ files }) => files.readJSONFromFile<Expense[]>('tickets'), undefined)
  const state: State = await phone.sandbox.state()
  const onServer = state.expenses.filter(({ user_id }) => user_id === user)

  const stored = ofSeries(onServer)
  expect(stored).toMatchObject(byName(toSend).map(content))
  expect(ids(onPhone.filter(({ unsync }) => !unsync))).toEqual(ids(onServer))
  expect(ofSeries(onPhone)).toMatchObject(byName([...toSend, ...heldBack]).map(content))
  const refusal = { reason: expect.any(String), fields: [] }
  expect(ofSeries(onPhone.filter(({ unsync }) => unsync))).toEqual(
    byName(heldBack).map((expense) => ({ ...expense, refusal })),
  )
  const sizes = stored.flatMap(({ _id }) => state.pictures.filter(({ name }) => name.startsWith(`${_id}-`)))
  expect(sizes).toMatchObject(pictures.map(({ size }) => ({ size })))
}
