import type { Page } from 'playwright-core'
import { addressOf, type Phone } from './app'
import { atRest } from './waits'

export const tap = (page: Page, name: string): Promise<void> => page.getByRole('button', { name, exact: true }).tap()

/** Somebody of the sample company logs in; what comes next depends on who it is. */
export async function logIn(page: Page, person: string, password = 'Zelvanto-1'): Promise<void> {
  await page.getByLabel('Correo electrónico', { exact: true }).fill(addressOf(person))
  await tap(page, 'Siguiente')
  await page.getByLabel('Contraseña', { exact: true }).fill(password)
  await tap(page, 'Siguiente')
}

export const loginShows = (page: Page): Promise<void> => page.getByRole('heading', { name: 'Iniciar sesión' }).waitFor()
/**
 * In every language, with expenses or without. It still does when the app has done all that it does by itself behind it, so
 * that nothing of that comes in the middle of what follows.
 */
export async function homeShows(page: Page): Promise<void> {
  const menu = page.locator('.open-aside:visible').first()
  await menu.waitFor()
  await atRest(page)
  await menu.waitFor()
}

/** Somebody logs in and reads the greeting. */
export async function enterApp(page: Page, person: string): Promise<void> {
  await logIn(page, person)
  await homeShows(page)
  await tap(page, 'Entendido')
  await page.getByText('Entendido').waitFor({ state: 'hidden' })
}

/** Somebody who has logged in before takes up a new phone, where the greeting is read; see `renew`. */
export const goHome = async (phone: Phone, person: string, sample?: object): Promise<void> =>
  homeShows(await phone.renew(person, sample))

/** Rows further down come as their reader gets near them. */
export const scrollToEnd = (page: Page): Promise<void> =>
  page.locator('.data-contenido.current').evaluate((area) => {
    area.scrollTop = area.scrollHeight
  })

export const openMenu = (page: Page): Promise<void> => page.locator('.open-aside:visible').first().tap()

/** Opens what an entry of the side menu leads to. */
export async function openFromMenu(page: Page, route: string): Promise<void> {
  await openMenu(page)
  await page.locator(`.menu-aside [data-ruta="${route}"]`).tap()
}
