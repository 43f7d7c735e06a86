import { expect, test, vi } from 'vitest'
import { openWindow } from './in_app_browser'

test.each([
  ['https://example.com/a', 'https://example.com/a'],
  ['example.com/a', 'https://example.com/a'],
  ['example.com:8080', 'https://example.com:8080'],
  ['/sandbox/pages/policy', '/sandbox/pages/policy'],
  ['tel:+34600111222', 'tel:+34600111222'],
  ['market://details?id=app', 'market://details?id=app'],
  ['itms-apps://apps.example/id1', 'itms-apps://apps.example/id1'],
  ['javascript:alert(1)', undefined],
  [' JavaScript:alert(1)', undefined],
  ['java\nscript:alert(1)', undefined],
  ['data:text/html,<script>alert(1)</script>', undefined],
  ['file:///data/key', undefined],
  ['intent://scan/#Intent;scheme=zxing;end', undefined],
  ['https://', undefined],
])('a link to %j opens %j', (url, address) => {
  const open = vi.fn()
  vi.stubGlobal('location', { href: 'http://127.0.0.1/' })
  vi.stubGlobal('window', { open })
  openWindow(url)
  expect(open.mock.calls).toEqual(address ? [[address, '_blank']] : [])
})
