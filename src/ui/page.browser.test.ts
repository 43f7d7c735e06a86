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
  [null, ['without-photo', 'first', 'with-photo', 'second', 'kilometres']],
  [['expense_with_photo'], ['with-photo']],
  [
    ['expense_without_photo', 'kilometres'],
    ['without-photo', 'first', 'kilometres'],
  ],
])('the ways of making an expense that a company offers: %o', async (offered, shown) => {
  vi.spyOn(settingsRepository, 'getSettings').mockReturnValue(offered)
  await showActionBar('home')
  await addMenu(part('.add-button'), part('.menu-add'), 'show')
  const bar = part('.menu-add-buttons').getBoundingClientRect()
  expect(bar.left).toBeGreaterThan(0)
  expect(bar.right).toBeLessThanOrEqual(innerWidth)
  const ids = [...document.querySelectorAll('.menu-add-buttons > [id]')]
    .filter((element) => element.checkVisibility())
    .map(({ id }) => id.match(/without-photo|with-photo|kilometres|first|second/)?.[0])
  expect(ids).toEqual(shown)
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
