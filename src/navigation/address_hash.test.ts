/*
 * Checks how a changed address moves the app, or is put back. The history is real, with home below
 * detail on display, while goBack and the closing of layers are replaced, so each case shows only
 * what the handler decides.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { globalConfig } from '../core/config/global'
import { onHashChangeEvent } from './address_hash'
import { app_history } from './history'
import { closeTopmostLayer } from './layers'

vi.mock('./layers', () => ({ closeTopmostLayer: vi.fn() }))

const goBack = vi.spyOn(app_history, 'goBack').mockReturnValue(true)

beforeEach(() => {
  vi.clearAllMocks()
  app_history.resetHistory('home', [])
  app_history.addTemplateToHistory('detail', [])
  globalConfig.templates.current = 'detail'
})

test.each([
  ['the browser went back', 'home', false, { back: 1, hash: 'home' }],
  ['that has closed a layer', 'home', true, { back: 0, hash: 'detail' }],
  ['a screen that was not passed', 'reports', false, { back: 0, hash: 'detail' }],
  ['a page that leads back into the app', 'reports?code=5', false, { back: 0, hash: 'reports?code=5' }],
  ['the loader names its new screen', 'detail', false, { back: 0, hash: 'detail' }],
])('%s', (_name, hash, closes, expected) => {
  vi.mocked(closeTopmostLayer).mockReturnValue(closes)
  // The browser has already changed the address when the event comes, so the stub starts with the
  // new hash; "detail" after "home" means the handler wrote the old one back.
  vi.stubGlobal('location', { hash })
  onHashChangeEvent({ oldURL: 'https://app.example/#detail', newURL: `https://app.example/#${hash}` })
  expect({ back: goBack.mock.calls.length, hash: location.hash }).toEqual(expected)
})
