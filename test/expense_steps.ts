import type { Phone } from './app'
import { atRest } from './waits'

const countSaves = async (phone: Phone) =>
  (await phone.sandbox.requests()).filter(({ method, path }) => method === 'PUT' && path.includes('/expenses/')).length

/** Saves the expense on the form, and answers every question with yes. */
export async function saveExpense(phone: Phone): Promise<void> {
  const { page } = phone
  const before = await countSaves(phone)
  await page.locator('.data-contenido.current [data-ruta="saveTicket"]').tap()
  const goOn = page.locator('.save-ticket-no-check-taxes, .save-ticket-no-check-cif, .save-ticket-no-check-warnings')
  while ((await countSaves(phone)) === before) {
    // Each question comes and leaves with a movement.
    await atRest(page)
    if (await goOn.isVisible()) await goOn.tap()
  }
}
