import type { Page } from 'playwright-core'
import { openFromMenu, openMenu } from './log_in'

export async function openReports(page: Page): Promise<void> {
  await openFromMenu(page, 'reports')
  await page.locator('[data-ruta="report_detail"]').first().waitFor()
}

/** The team's reports, or its advance payments ("myTeamAdvancePayments"). */
export async function openTeam(page: Page, list = 'myTeam'): Promise<void> {
  await openMenu(page)
  const group = page.locator('.menu-aside').getByRole('button', { name: 'Mi equipo' })
  if ((await group.getAttribute('aria-expanded')) === 'false') await group.tap()
  await page.locator(`.menu-aside [data-ruta="${list}"]`).tap()
  await page.locator('.data-contenido.current .team-row').first().waitFor()
}

/** Fills the form of a new report, from the list. */
export async function typeReport(page: Page, name: string): Promise<void> {
  await page.locator('.js-new-report').tap()
  await page.getByLabel('Nombre del informe').fill(name)
  await enterPeriod(page)
}

/** One day, in the form on the sheet. */
export async function enterPeriod(page: Page): Promise<void> {
  for (const date of ['date_from', 'date_to']) {
    await page.locator(`.page-in-page input[name="${date}"] + input`).tap()
    await page.locator('.picker [data-vc-date-today] button').tap()
    await page.locator('.picker').waitFor({ state: 'detached' })
  }
}

export const saveReport = (page: Page): Promise<void> =>
  page.locator('.page-in-page .button[data-ruta="saveReport"]').tap()

/** Takes the action that its own screen shows, with a comment or without. */
export const confirmAction = (page: Page): Promise<void> =>
  page.locator('.data-contenido.current:has(#status_comment) .button').tap()

/** With the way back in the header, once the screen stands: until then it does nothing. */
export async function goBack(page: Page): Promise<void> {
  await page.locator('.data-contenido.next:empty').waitFor({ state: 'attached' })
  await page.locator('.ui-header.active .btn-back').tap()
}
