import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Expense } from '../src/core/records/expense'
import { openPhone, type Phone } from './app'
import { goHome, tap } from './log_in'
import { codeHere } from './waits'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'nuria@ibaizabal.example')
})
afterAll(() => phone.close())

const form = () => phone.page.locator('.data-contenido.current')

/** Chooses from a list, and tells how many items it offers. */
async function choose(field: string, names: string[]): Promise<number> {
  await form().getByRole('group', { name: field }).getByRole('button').first().tap()
  const sheet = phone.page.locator('.page-in-page')
  await sheet.getByRole('option').first().waitFor()
  const count = await sheet.getByRole('option').count()
  for (const name of names) await sheet.getByRole('option', { name }).first().tap()
  if (names.length > 1) await sheet.locator('.js-external-list-data-select-options').tap()
  await sheet.waitFor({ state: 'hidden' })
  return count
}

const values = () =>
  form()
    .locator('[name^="custom_fields."]')
    .evaluateAll((inputs) => inputs.map((input) => [input.getAttribute('name'), (input as HTMLInputElement).value]))

test('what the company asks for survives another type and category, a save without a network and a reopening', async () => {
  const { page, context, sandbox } = phone
  await page.locator('.add-button:visible').tap()
  await page.locator('.js-select-category').tap()
  await page.locator('.js-ticket-type', { hasText: 'Aparcamiento' }).tap()
  await form().getByLabel('Nombre del comercio').waitFor()
  await codeHere(page)
  await context.setOffline(true)

  await form().getByLabel('Importe total').fill('12')
  await form().getByLabel('Nombre del comercio').fill('Garaje de prueba')
  await choose('Obra', ['Fachada, Arenal 1'])
  await choose('Cliente', ['Construcciones Urola'])
  expect(await choose('Contrato', ['Construcciones Urola, '])).toBe(2)
  expect(await choose('Trabajos', ['Montaje', 'Transporte'])).toBe(3)
  await form().getByLabel('Zona').selectOption('VI')
  await form().getByRole('checkbox', { name: 'Se cobra al cliente' }).tap()
  await form().getByLabel('Número de pedido').fill('P-7 "b"')
  await form().getByLabel('Horas').fill('2.5551')
  await form().getByRole('radio', { name: 'De noche' }).tap()
  const entered = await values()
  expect(Object.fromEntries(entered)).toMatchObject({ 'custom_fields.warehouse': 'JUN', 'custom_fields.hours': '2.56' })

  await form().getByText('Factura', { exact: true }).tap()
  await form().getByText('Número de factura').waitFor()
  await form().getByText('Ticket', { exact: true }).tap()
  await form().getByText('Número de ticket').waitFor()
  await expect.poll(values).toEqual(entered)
  await form().locator('.js-change-ticket-category').tap()
  await page.locator('.page-in-page .js-ticket-type', { hasText: 'Gasolina' }).tap()
  await form().locator('.js-change-ticket-category', { hasText: 'Gasolina' }).waitFor()
  await expect.poll(values).toEqual(entered)

  await form().locator('[data-ruta="saveTicket"]').tap()
  await tap(page, 'Continuar')
  await page.getByText('Garaje de prueba').tap()
  await expect.poll(values).toEqual(entered)

  await context.setOffline(false)
  const sent = async () =>
    (await sandbox.state()).expenses.find(({ name }: Expense) => name === 'Garaje de prueba')?.custom_fields
  // The next start synchronizes.
  await sandbox.faults([{ path: '/api/me/lastSync', status: 200, body: { status: 'ok', data: { is_sync: false } } }])
  await phone.restart()
  await expect.poll(sent).toMatchObject({ order_number: 'P-7 "b"', shift: 'night', hours: '2.56' })
})
