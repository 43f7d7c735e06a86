import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { cdp } from 'vitest/browser'
import { drawPage, loadTemplates } from '../../test/page'
import { globalConfig } from '../core/config/global'
import { loadKeyValues, saveJSONInLocalStorage } from '../core/storage'
import { hideActionBar, loader, part, showActionBar } from './page'

const preferMotion = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] })

beforeAll(async () => {
  await loadKeyValues()
  await loadTemplates()
  // Only where things stand matters here.
  await preferMotion('reduce')
  Object.assign(globalConfig.ux.footer, { home: 'add:none', profile: 'logout:none' })
})
afterAll(() => preferMotion(''))
beforeEach(drawPage)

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
  loader('hide')
})

test('a wait that lasts is told to those who only listen', async () => {
  saveJSONInLocalStorage([{ key: 'lang-loading', value: 'Loading' }], 'dictionary')
  const status = () => part('.overlay-loader').textContent?.trim()
  loader('show')
  expect(status()).toBe('')
  await expect.poll(status).toBe('Loading')
  loader('hide')
  expect(status()).toBe('')
})
