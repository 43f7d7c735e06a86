import { beforeAll, beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { drawPage, loadTemplates } from '../../test/page'
import { startSession } from '../../test/session'
import { accountFolder, useAccount } from '../core/files/account'
import { file_manager } from '../core/files/file_manager'
import { Store } from '../core/store'
import { isPageInPageShowing } from '../navigation/panels'
import { readAll, write } from '../platform/database'
import { part } from '../ui/page'
import { init } from './trigger'

const list = Array.from({ length: 120 }, (_, index) => ({
  _id: `e${index}`,
  name: index % 40 ? 'Lunch' : '<b>Hotel</b>',
  date: `2026-01-01 00:${String(index % 60).padStart(2, '0')}`,
  access_token: 'not to be seen',
}))

beforeAll(async () => {
  await loadTemplates()
  drawPage()
  part('.header').classList.remove('notvisible')
  init()
})

beforeEach(async () => {
  startSession()
  await file_manager.initialize()
  useAccount('https://api.test', 7, 'ana@company.test')
})

const tapHeader = () => part('.ui-header.active .header-tools-c').click()
const tap = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' }).click()
const status = () => part('#dev-file-status').textContent
const rows = () => document.querySelectorAll('[data-dev-row]')

/** Five taps, and through the folders to a file of the account. */
async function openFile(name: string): Promise<void> {
  for (let taps = 0; taps < 5; taps++) tapHeader()
  await tap(/Browse filesystem/)
  for (const folder of accountFolder().split('/')) await tap(folder)
  await tap(new RegExp(`^${name}`))
}

test('a list is shown as a table that can be paged, sorted, searched and opened, and stays as it was', async () => {
  await file_manager.writeJSONInFile('tickets', list)
  const stored = await readAll('files')
  await openFile('tickets.json')
  await expect.poll(() => status()).toContain('120 registros (mostrando 50)')
  await tap('Show more (70 rows remaining)')
  await tap('Show more (20 rows remaining)')
  expect(rows()).toHaveLength(120)
  expect(document.querySelector('#dev-show-more')).toBeNull()

  await tap('_id')
  expect(rows()[2]?.textContent).toContain('e2')
  await tap('_id')
  expect(rows()[0]?.textContent).toContain('e119')

  await page.getByRole('searchbox').fill('hotel')
  await expect.poll(() => status()).toContain('3 of 120 registros (mostrando 3)')
  ;(rows()[0] as HTMLElement).click()
  expect(part('[data-dev-detail]').textContent).toContain('<b>Hotel</b>')
  expect(part('.page-in-page').textContent).not.toContain('not to be seen')

  expect(await readAll('files')).toEqual(stored)
  Store.clear()
  expect(await file_manager.readJSONFromFile('tickets')).toHaveLength(120)
  await tap('Back')
  await expect.poll(() => document.querySelector('[data-dev-file$="/tickets.json"]')).not.toBeNull()
})

test('a broken file is shown as text, 200 lines at a time', async () => {
  const text = Array.from({ length: 450 }, (_, line) => `line ${line}`).join('\n')
  await write('files', [[`${accountFolder()}/broken.JSON`, { bytes: new TextEncoder().encode(text) }]])
  await openFile('broken.JSON')
  await tap('Show more (250 lines remaining)')
  await tap('Show more (50 lines remaining)')
  expect(part('#dev-file-pre').textContent).toBe(text)
  expect(status()).toBe('450 líneas (mostrando 450)')
})

test('whoever logs in next finds none of the files of the one before', async () => {
  const folder = accountFolder()
  await file_manager.writeJSONInFile('tickets', list)
  useAccount('https://api.test', 8, 'eva@company.test')
  await file_manager.writeJSONInFile('reports', [])
  for (let taps = 0; taps < 5; taps++) tapHeader()
  await tap(/Browse filesystem/)
  await tap(folder.split('/')[0]!)
  await expect.poll(() => document.querySelector('[data-dev-dir$="/8"]')).not.toBeNull()
  expect(document.querySelector(`[data-dev-dir="/${folder}"]`)).toBeNull()
})

test("taps that don't follow at once open nothing", async () => {
  await tap('Close')
  await expect.poll(isPageInPageShowing).toBe(false)
  for (let taps = 0; taps < 4; taps++) tapHeader()
  await new Promise((resolve) => setTimeout(resolve, 2100))
  tapHeader()
  expect(isPageInPageShowing()).toBe(false)
})
