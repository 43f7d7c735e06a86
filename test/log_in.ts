import type { Page } from 'playwright-core'

export const tap = (page: Page, name: string): Promise<void> => page.getByRole('button', { name, exact: true }).tap()

/** Somebody of the sample company logs in; what comes next depends on who it is. */
export async function logIn(page: Page, person: string, password = 'Zelvanto-1'): Promise<void> {
  await page.getByLabel('Correo electrónico').fill(person.includes('@') ? person : `${person}@brisaluz.example`)
  await tap(page, 'Siguiente')
  await page.getByLabel('Contraseña', { exact: true }).fill(password)
  await tap(page, 'Siguiente')
}

export const loginShows = (page: Page): Promise<void> => page.getByRole('heading', { name: 'Iniciar sesión' }).waitFor()
/** In every language, with expenses or without. */
export const homeShows = (page: Page): Promise<void> => page.locator('.open-aside:visible').first().waitFor()
