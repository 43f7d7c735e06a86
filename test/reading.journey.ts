import { afterAll, beforeAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import { openPhone, type Phone } from './app'
import { launchOptions } from './browser'
import { beginExpense, saveExpense } from './expense_steps'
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

/** The first receipt of the day, from the phone's library. */
async function choosePhoto(): Promise<void> {
  const { page } = phone
  await shown('.js-photo-from-library').waitFor()
  const help = page.getByRole('button', { name: 'Aceptar' })
  await help.tap()
  const chooser = page.waitForEvent('filechooser')
  await shown('.js-photo-from-library').tap()
  await (await chooser).setFiles({ name: 'receipt.jpg', mimeType: 'image/jpeg', buffer: photo })
  await shown('#preview_photo').waitFor()
  await tap(page, 'Confirmar')
}

async function openReceipt(person: string): Promise<void> {
  await goHome(phone, person)
  await tap(phone.page, 'Añadir')
  await tap(phone.page, 'Hacer foto')
  await choosePhoto()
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

test('dollars count at the rate of their receipt’s day, also when they are saved before that has come', async () => {
  await goHome(phone, 'lucia')
  await beginExpense(phone.page, 'Curso')
  await shown('.js-select-currency-from-populars').tap()
  await phone.page.locator('.mensaje [data-code="USD"]').first().tap()
  await expect.poll(() => field('rate').inputValue()).toMatch(/[1-9]/)
  await field('rate_amount').fill('12.5')
  await shown('.no_pic').tap()
  await phone.sandbox.faults([{ path: '/sandbox/rates/*/close/*', delay: 3000 }])
  await choosePhoto()
  await shown('.ticket_img[src]').first().waitFor()
  await saveExpense(phone)
  const { expenses }: State = await phone.sandbox.state()
  const [{ date, rate_datetime } = {}] = expenses.filter(({ name }) => name === 'Curso')
  expect([date, rate_datetime]).toEqual(['2026-03-05', '2026-03-05'].map((day) => expect.stringContaining(day)))
})
