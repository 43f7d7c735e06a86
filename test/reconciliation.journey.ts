/*
 * Drives the phone app through matching card payments with expenses, and checks the outcome in the
 * sandbox's state as well as on the screen. The movements and expenses built here are loaded
 * before the first test, in which five payments are matched by hand under lost and slow answers.
 * The second test depends on what the first leaves: it matches the other 35 pairs, then undoes
 * four groups. Both work on the same phone, so their order matters.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Fault } from '../sandbox/faults.ts'
import { at, daysAgo, stamp } from '../sandbox/sample/dates.ts'
import type { State } from '../sandbox/state'
import type { Expense } from '../src/core/records/expense'
import type { Movement } from '../src/core/records/movement'
import { openPhone, type Phone } from './app'
import { goHome, tap } from './log_in'
import { goBack } from './report_steps'
import { pressBack } from './waits'

const COUNT = 40
const TRAVEL_CARD = 402
const number = (place: number) => String(place).padStart(2, '0')

/** Payments of forty days, and a receipt for each; some go together in another way than one by one. */
const amounts = Array.from({ length: COUNT }, (_, place) => 20 + 2 * place)
/**
 * By place, the amounts that differ from the payment's. Payments 0 to 4 are 20, 22, 24, 26 and 28:
 * expense 1 falls 4 short of its payment, expense 2 covers payments 2 and 3 with 50, and expenses
 * 3 and 4 make up the 28 of payment 4.
 */
const spent: Record<number, number> = { 1: 18, 2: 24 + 26, 3: 10, 4: 18 }
/**
 * Payment 3 falls on the day of payment 2, with which it shares an expense.
 */
const dayOf = (place: number) => stamp(at(daysAgo({ 3: 2 }[place] ?? place), 12))

const movements: Partial<Movement>[] = amounts.map((amount, place) => ({
  _id: `bank-${number(place)}`,
  description: `BANCO ${number(place)}`,
  mov_date: dayOf(place),
  amount,
  currency_code: 'EUR',
  currency_conversion: { original_amount: amount, original_currency_code: 'EUR' },
  conciliation_status: 0,
  card_id: TRAVEL_CARD,
}))
const expenses: Partial<Expense>[] = amounts.map((amount, place) => ({
  _id: `spent-${number(place)}`,
  id: `spent-${number(place)}`,
  user_id: 101,
  company_id: 11,
  type_id: 0,
  status_id: 1,
  category_id: 102,
  date: place === 3 ? dayOf(4) : dayOf(place),
  name: `Gasto ${number(place)}`,
  amount: spent[place] ?? amount,
  currency: 'EUR',
  payment_method: 'tarjeta',
  payment_method_id: 2,
  card_id: TRAVEL_CARD,
  conciliation_status: 0,
  movement_ids: [],
  source: 'SOURCE_APP',
}))

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'lucia', { movements, expenses })
  await tap(phone.page, 'Menú')
  await tap(phone.page, 'Conciliación')
  await phone.page.getByLabel('Tarjeta').selectOption(String(TRAVEL_CARD))
})
afterAll(() => phone.close())

/** What the service has brought together of the travel card, in the order in which it was done. */
async function groups() {
  // A group reads like 'bank-01 spent-01', with its reason at the end if it has one. Groups whose
  // first movement is not one made here are left out.
  const { reconciliations }: State = await phone.sandbox.state()
  return reconciliations
    .filter(({ movement_ids: [id] }) => id?.startsWith('bank-'))
    .map(({ movement_ids, expense_ids, motif }) =>
      [...movement_ids, ...expense_ids, ...(motif ? [motif] : [])].join(' '),
    )
}

/** Ticks movements and expenses, and looks at how they differ. */
async function choose(chosen: number[], justified: number[]): Promise<void> {
  const { page } = phone
  const tick = (name: string) => page.getByRole('checkbox', { name }).tap()
  for (const place of chosen) await tick(`BANCO ${number(place)}`)
  // The name is matched as part of the label, so the singular also finds a plural.
  await page.getByRole('button', { name: `${chosen.length} seleccionado` }).tap()
  for (const place of justified) await tick(`Gasto ${number(place)}`)
  await page.getByRole('button', { name: `${justified.length} seleccionado` }).tap()
  await page.getByRole('table').waitFor()
}

const reconciled = () => phone.page.getByRole('button', { name: 'Deshacer conciliación' })

test('payments find their expenses by hand, once each, whatever becomes of the answers', async () => {
  const { page, sandbox } = phone
  const reason = page.getByLabel('Motivo del descuadre')
  const fail = (drop: Fault['drop']) => sandbox.faults([{ path: '/api/expenses/reconcile-multiple', drop, times: 1 }])

  await choose([0], [0])
  expect(await reason.count()).toBe(0)
  // The request is lost on its way, so neither the service nor the screen may show a group; the
  // same button then has to work.
  await fail('before')
  await tap(page, 'Conciliar')
  await page.locator('.mensaje').getByText('Error').waitFor()
  await page.locator('.overlay-loader.visibility-h').waitFor({ state: 'attached' })
  expect([await groups(), await reconciled().count()]).toEqual([[], 0])
  await tap(page, 'Conciliar')
  await reconciled().waitFor()
  await goBack(page)

  await choose([1], [1])
  await tap(page, 'Conciliar')
  // 22 against 18 leaves a gap, and without a reason the field is marked invalid.
  expect(await reason.getAttribute('aria-invalid')).toBe('true')
  await reason.fill('Propina <b>de 4 €</b>')
  // This time the service has done it and just the answer is lost: the app must show the group,
  // with the markup in the reason as plain text.
  await fail('after')
  await tap(page, 'Conciliar')
  await page.getByText('Propina <b>de 4 €</b>').waitFor()
  await goBack(page)

  await choose([2, 3], [2])
  // Several payments have one expense, which is still chosen.
  await goBack(page)
  await page.getByRole('checkbox', { name: 'Gasto 02', checked: true }).waitFor()
  // With two payments chosen a second expense is not taken: one box stays ticked, and it is
  // spent-02 that ends up in the group.
  await page.getByRole('checkbox', { name: 'Gasto 05' }).tap()
  await expect.poll(() => page.getByRole('checkbox', { checked: true }).count()).toBe(1)
  await page.getByRole('button', { name: '1 seleccionado' }).tap()
  await tap(page, 'Conciliar')
  await reconciled().waitFor()
  await goBack(page)

  // Who goes back during a slow one learns of it there.
  await choose([4], [3, 4])
  await sandbox.faults([{ path: '/api/expenses/reconcile-multiple', delay: 3000, times: 1 }])
  await tap(page, 'Conciliar')
  await pressBack(page)
  // The ticks are still there while the answer is under way; the button to undo appears when it
  // has come.
  await page.getByRole('checkbox', { name: 'Gasto 03', checked: true }).waitFor()
  await reconciled().waitFor()
  await goBack(page)

  expect(await groups()).toEqual([
    'bank-00 spent-00',
    'bank-01 spent-01 Propina <b>de 4 €</b>',
    'bank-02 bank-03 spent-02',
    'bank-04 spent-03 spent-04',
  ])
})

test('the proposed pairs take the rest, and what was reconciled comes apart again', async () => {
  const { page, sandbox } = phone
  const rows = page.getByRole('checkbox', { name: /^BANCO/ })
  await tap(page, 'Conciliación automática')
  await tap(page, 'Seleccionar todo')
  await sandbox.faults([{ path: '/api/expenses/*/actions/reconcile', drop: 'after', times: 1 }])
  await tap(page, 'Conciliar')
  await page.getByText('No hay movimientos de tarjeta').waitFor()
  const all = await groups()
  // 80 ids, all different, mean that none is missing and none was used twice, even though one
  // answer was lost.
  const taken = all.flatMap((group) => group.match(/(bank|spent)-\d+/g) ?? [])
  expect([taken.length, new Set(taken).size]).toEqual([2 * COUNT, 2 * COUNT])

  await tap(page, 'Quitar los filtros')
  // Made elsewhere since the phone has last asked.
  await phone.inStore(
    ({ files }) => files.changeJSONInFile<Expense>('tickets', (list) => list.filter(({ _id }) => _id !== 'spent-01')),
    undefined,
  )
  await page.getByRole('checkbox', { name: 'BANCO 01' }).tap()
  await tap(page, 'Ver gasto')
  await expect.poll(() => page.getByLabel('Importe total').inputValue()).toBe('18.00')
  // Taken apart elsewhere meanwhile.
  await sandbox.faults([{ path: '/api/movements/*/reconcile-multiple', status: 404 }])
  await goBack(page)
  await rows.first().waitFor()
  // With the list of expenses held back, the last steps have to rely on what the phone knows by
  // itself.
  await sandbox.faults([
    { path: '/api/expenses/*/actions/deconcile', drop: 'after', times: 1 },
    { method: 'GET', path: '/api/expenses', hold: true },
  ])
  for (const name of ['BANCO 01', 'BANCO 03', 'BANCO 04', 'BANCO 39']) {
    await page.getByRole('checkbox', { name }).tap()
    await reconciled().tap()
    await rows.first().waitFor()
  }
  // Undoing payment 03 frees 02 as well, and their group begins with bank-02, which is why 03 is
  // not in the pattern.
  const apart = /^bank-(01|02|04|39)/
  expect(await groups()).toEqual(all.filter((group) => !apart.test(group)))
  const { movements }: State = await sandbox.state()
  const free = movements.filter(({ _id, conciliation_status }) => _id.startsWith('bank-') && conciliation_status === 0)
  expect(free.map(({ _id }) => _id).sort()).toEqual(['bank-01', 'bank-02', 'bank-03', 'bank-04', 'bank-39'])

  // The phone knows of it before its next list of expenses has come.
  await page.getByRole('checkbox', { name: 'BANCO 39' }).tap()
  await page.getByRole('button', { name: '1 seleccionado' }).tap()
  await page
    .getByRole('checkbox', { name: /^Gasto/ })
    .first()
    .waitFor()
  // spent-01 is among them although it was taken out of the phone's stored list above.
  expect(
    await page.getByRole('checkbox', { name: /^Gasto/ }).evaluateAll((boxes) => boxes.map(({ id }) => id)),
  ).toEqual(['expense-spent-01', 'expense-spent-02', 'expense-spent-03', 'expense-spent-04', 'expense-spent-39'])
})
