import { beforeAll, expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { keyValues, saveJSONInLocalStorage } from '../core/storage'
import { showToast } from '../navigation/feedback'
import { showBanner } from './banners'

beforeAll(async () => {
  keyValues.setItem('token', 'token')
  await loadTemplates()
  drawPage()
})

const shown = () => document.querySelector('.mensaje')?.textContent?.replace(/\s+/g, ' ').trim()

test('a banner waits until another message has been read, and comes once', async () => {
  saveJSONInLocalStorage([{ uuid: 'a', title: 'New version', blocking: true }], 'banners')
  void showToast({ body: 'Synchronized', background_color_class: 'bg-c-1' }, 500)
  const both = Promise.all([showBanner(), showBanner()])
  expect(shown()).toBe('Synchronized')
  await both
  await showBanner()
  expect(shown()).toBe('New version')
})
