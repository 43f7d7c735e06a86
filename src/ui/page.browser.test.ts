import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { drawPage } from '../../test/page'
import { globalConfig } from '../core/config/global'
import { settingsRepository } from '../core/settings'
import { loadKeyValues } from '../core/storage'
import { addMenu } from './animations'
import { hideActionBar, loader, part, showActionBar } from './page'

const preferMotion = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] })

beforeAll(async () => {
  await loadKeyValues()
  // Only where things stand matters here.
  await preferMotion('reduce')
  Object.assign(globalConfig.ux.footer, { home: 'add:none', profile: 'logout:none', reports: 'new_report:none' })
})
afterAll(() => preferMotion(''))
beforeEach(() => {
  drawPage()
  vi.restoreAllMocks()
})

const blocks = () =>
  [...document.querySelectorAll<HTMLElement>('[data-footer]')]
    .filter((block) => block.checkVisibility())
    .map((block) => block.dataset.footer)

test('the action bar shows the block of the screen, and stays between screens that share one', async () => {
  await showActionBar('home')
  expect(blocks()).toEqual(['add'])
  await hideActionBar('home')
  expect(blocks()).toEqual(['add'])
  await showActionBar('unknown')
  expect(blocks()).toEqual(['add'])
  await showActionBar('profile')
  expect(blocks()).toEqual(['logout'])
  await hideActionBar('home')
  expect(blocks()).toEqual([])
})

test.each([
  [true, []],
  ['true', ['new_report']],
])('a company that makes no reports on the phone: %o', async (hidden, shown) => {
  vi.spyOn(settingsRepository, 'getSettings').mockReturnValue(hidden)
  await showActionBar('reports')
  expect(blocks()).toEqual(shown)
})

test.each([
  [null, ['expense_without_photo', 'expense_with_photo', 'kilometres']],
  [['expense_with_photo'], ['expense_with_photo']],
])('the ways of making an expense that a company offers: %o', async (offered, shown) => {
  vi.spyOn(settingsRepository, 'getSettings').mockReturnValue(offered)
  await showActionBar('home')
  await addMenu(part('.add-button'), part('.menu-add'), 'show')
  const bar = part('.menu-add-buttons').getBoundingClientRect()
  expect(bar.left).toBeGreaterThan(0)
  expect(bar.right).toBeLessThanOrEqual(innerWidth)
  const buttons = [...document.querySelectorAll<HTMLElement>('[data-creates]')]
  expect(buttons.filter((button) => button.checkVisibility()).map(({ dataset }) => dataset.creates)).toEqual(shown)
  await addMenu(part('.add-button'), part('.menu-add'), 'hide')
  expect(part('.menu-add').checkVisibility()).toBe(false)
})

test('the loading overlay shows its message until it is shown anew', async () => {
  const isShown = (selector: string) => part(selector).checkVisibility({ visibilityProperty: true })
  loader('show_msg', 'Reading <b>')
  expect(isShown('.overlay-loader')).toBe(false)
  loader('showOnTop')
  loader('show_msg', 'Reading <b>')
  expect(isShown('.js-loader-msg')).toBe(true)
  expect(part('.js-loader-msg').textContent).toBe('Reading <b>')
  loader('hide')
  loader('show')
  expect(isShown('.js-loader-msg')).toBe(false)
  expect(getComputedStyle(part('.overlay-loader')).zIndex).toBe('40')
})
