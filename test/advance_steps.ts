import type { Page } from 'playwright-core'
import { openFromMenu } from './log_in'
import { enterPeriod } from './report_steps'

export async function openAdvances(page: Page): Promise<void> {
  await openFromMenu(page, 'advance_payments_screen')
  await page.locator('.data-contenido.current [data-ruta="advance_payment_detail"]').first().waitFor()
}

const sheet = (page: Page) => page.locator('.page-in-page')

/** Saves the form of an advance or a line. */
export const saveButton = (page: Page) => sheet(page).locator('.button', { hasText: 'Guardar' })

/** Fills the form of a new advance, from the list. */
export async function typeAdvance(page: Page, name: string): Promise<void> {
  await page.locator('.js-new-advance-payment').tap()
  await sheet(page).getByLabel('Nombre').fill(name)
  await sheet(page).getByLabel('Motivo').fill('Viaje')
  await enterPeriod(page)
}

/** Fills the form of a new line; `dollars` says how many of them make a euro. */
export async function typeLine(page: Page, name: string, amount: string, dollars?: string): Promise<void> {
  await sheet(page).getByText('Nueva línea de anticipo').waitFor()
  await sheet(page).getByLabel('Nombre').fill(name)
  await sheet(page).getByLabel('Importe total').fill(amount)
  if (!dollars) return
  await sheet(page).locator('.js-select-currency-from-populars').tap()
  const usDollar = page.locator('.mensaje [data-code="USD"]').first()
  await usDollar.tap()
  // Until the list has gone, nothing beneath it can be typed in.
  await usDollar.waitFor({ state: 'hidden' })
  await sheet(page).getByLabel('Tipo de cambio').fill(dollars)
}
