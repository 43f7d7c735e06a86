import { afterAll, beforeAll, expect, test } from 'vitest'
import { openPhone, type Phone } from './app'
import { launchOptions } from './browser'
import { goHome, tap } from './log_in'
import { openCamera } from './receipts/photograph'
import { samples } from './receipts/samples'

let phone: Phone
let photo: Buffer
beforeAll(async () => {
  const camera = await openCamera(launchOptions.executablePath)
  photo = await camera.photograph(samples().find(({ title }) => title === 'a menu of the day')!.text, 0)
  await camera.close()
  phone = await openPhone()
})
afterAll(() => phone.close())

const shown = (selector: string) => phone.page.locator(`.data-contenido.current ${selector}`)

/** Somebody opens their first receipt of the day from the phone's library. */
async function openReceipt(person: string): Promise<void> {
  await goHome(phone, person)
  const { page } = phone
  await tap(page, 'Añadir')
  await tap(page, 'Hacer foto')
  await shown('.js-photo-from-library').waitFor()
  const help = page.getByRole('button', { name: 'Aceptar' })
  await help.tap()
  const chooser = page.waitForEvent('filechooser')
  await shown('.js-photo-from-library').tap()
  await (await chooser).setFiles({ name: 'receipt.jpg', mimeType: 'image/jpeg', buffer: photo })
  await shown('#preview_photo').waitFor()
  await tap(page, 'Confirmar')
  await shown('.tile').filter({ hasText: 'Formación' }).tap()
}

/** Beside the picture. */
const typed = () => shown('#focused_input')

const field = (name: string) => shown(`input[name="${name}"]`)

test.each([
  ['the phone', 'lucia'],
  ['the extraction service', 'nuria@ibaizabal.example'],
])('a photographed receipt fills its form, read by %s', async (_who, person) => {
  await openReceipt(person)
  await field('amount').waitFor()
  const names = ['amount', 'date', 'cif', 'name', 'ticket_num']
  const values = await Promise.all(names.map((name) => field(name).inputValue()))
  expect(values).toEqual(['26.40', '2026-03-05', 'B61599262', 'MESON LA ENCINA', '014873'])

  // Whoever corrects the amount types another one; a second tap puts the caret into it.
  await field('amount').tap()
  await phone.page.keyboard.type('41')
  expect(await typed().inputValue()).toBe('41')
  await phone.page.keyboard.press('Enter')
  await field('amount').tap()
  await typed().tap({ position: { x: 18, y: 20 } })
  await phone.page.keyboard.type('3')
  expect(await typed().inputValue()).toBe('341.00')

  // Decimals that are left out, or deleted and typed anew.
  for (const [keys, amount] of [
    [['1', '.', '2', '5', '0', ','], '1250.00'],
    [['7', ',', '5', 'Backspace', '4'], '7.40'],
  ] as const) {
    await typed().fill('')
    for (const key of keys) await phone.page.keyboard.press(key)
    await phone.page.keyboard.press('Enter')
    await expect.poll(() => field('amount').inputValue()).toBe(amount)
    await field('amount').tap()
  }
})
