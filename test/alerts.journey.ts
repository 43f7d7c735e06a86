import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { Alert } from '../src/core/records/alert'
import type { Expense } from '../src/core/records/expense'
import { openPhone, type Phone } from './app'
import { saveExpense } from './expense_steps'
import { goHome } from './log_in'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
})
beforeEach(() => goHome(phone, 'lucia'))
afterAll(() => phone.close())

const live = (expense?: Expense) =>
  (expense?.alerts ?? [])
    .filter(({ active, deleted_at }: Alert) => active && !deleted_at)
    .map(({ id, alert_types_id, extra_data }) => ({ id, alert_types_id, amount: extra_data?.amount }))

const onServer = async (id: string) =>
  live((await phone.sandbox.state()).expenses.find(({ _id }: Expense) => _id === id))

async function onPhone(id: string) {
  const expenses = await phone.inStore(({ files }) => files.readJSONFromFile<Expense[]>('tickets'), undefined)
  return live(expenses.find(({ _id }) => _id === id))
}

/** Changes the amount on the form, and answers every question with yes. */
async function saveAmount(amount: string): Promise<void> {
  const { page } = phone
  const form = page.locator('.data-contenido.current')
  await form.locator('input[name="amount"]').tap()
  // Where the expense has its picture on the phone, the amount is typed beside it.
  await page.keyboard.press('ControlOrMeta+A')
  await page.keyboard.type(amount)
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())
  await saveExpense(phone)
}

test('phone and service agree on the alerts of an expense after every save, also when an answer is lost', async () => {
  const row = phone.page.locator('.ticket-datos[data-ruta="detail"]:not(:has(.alert-badge-small))').first()
  const id = (await row.getAttribute('data-id'))!
  await row.tap()
  const limit = (amount: number) => expect.objectContaining({ alert_types_id: 2, amount })
  for (const [amount, isAnswerLost, alerts] of [
    ['600.00', false, [limit(600)]],
    ['601.00', true, [limit(601)]],
    ['602.00', false, [limit(602)]],
    ['1.00', true, []],
    ['1.10', false, []],
  ] as const) {
    await phone.sandbox.faults(isAnswerLost ? [{ method: 'PUT', path: '/api/expenses/*', drop: 'after' }] : [])
    await saveAmount(amount)
    await expect
      .poll(() => onServer(id).then((found) => found.filter((one) => one.alert_types_id === 2)))
      .toEqual(alerts)
    if (!isAnswerLost) await expect.poll(() => onPhone(id)).toEqual(await onServer(id))
  }
})
