import { beforeAll, expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { keyValues, saveJSONInLocalStorage } from '../core/storage'
import { say } from '../navigation/feedback'
import { showBanner } from './banners'

beforeAll(async () => {
  keyValues.setItem('token', 'token')
  await loadTemplates()
  drawPage()
})

const shown = () => document.querySelector('.mensaje')?.textContent?.replace(/\s+/g, ' ').trim()

test('a banner waits until another message has been read, and comes once', async () => {
  saveJSONInLocalStorage([{ uuid: 'a', title: 'New version', blocking: true }], 'banners')
  say('done', 'Synchronized', { time: 500 })
  const both = Promise.all([showBanner(), showBanner()])
  expect(shown()).toBe('Synchronized')
  await both
  await showBanner()
  expect(shown()).toBe('New version')
})
