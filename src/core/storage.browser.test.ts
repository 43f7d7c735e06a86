import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openPage } from '../../test/pages'
import { sendHttp } from './requests/http'
import {
  getJSONFromLocalStorage,
  keyValues,
  loadKeyValues,
  saved,
  saveJSONInLocalStorage,
  saveLastSyncDate,
} from './storage'

async function openStorage() {
  const page = openPage()
  const module = await page.load<typeof import('./storage')>('/src/core/storage.ts')
  await module.loadKeyValues()
  return { ...page, module }
}

/** Other test files use the same database. */
async function clear() {
  await loadKeyValues()
  for (const key of keyValues.keys()) keyValues.removeItem(key)
  await saved()
}
beforeEach(clear)
afterEach(clear)

test('what was set is there after a restart, what was removed is gone', async () => {
  keyValues.setItem('current_lang', 'fr')
  keyValues.setItem('token', 'old')
  keyValues.removeItem('token')
  await saved()
  const { module } = await openStorage()
  expect(module.keyValues.keys()).toEqual(['current_lang'])
  expect(module.getStringFromLocalstorage('current_lang')).toBe('fr')
})

test('a synchronization is noted by the clock of the service, however wrong that of the phone is', async () => {
  const headers = { date: 'Thu, 04 Mar 2027 10:00:00 GMT' }
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(new Response('{}', { headers }))
  await sendHttp({ method: 'GET', url: '/api/me' })
  saveLastSyncDate()
  expect(keyValues.getItem('last_sync_at')).toMatch(/^2027-03-04 10:00:\d\d$/)
})

test('an app killed at any moment keeps a token together with its refresh token', async () => {
  for (let run = 0; run < 20; run++) {
    const { module, kill } = await openStorage()
    for (let count = 0; count < 30; count++) {
      module.keyValues.setItem('token', `${run}.${count}`)
      module.keyValues.setItem('refresh_token', `${run}.${count}`)
      if (count % 7 === 0) await new Promise((resolve) => setTimeout(resolve))
    }
    await new Promise((resolve) => setTimeout(resolve, run / 2))
    kill()
    await loadKeyValues()
    expect(keyValues.getItem('token')).toBe(keyValues.getItem('refresh_token'))
  }
})

test('what a failed write has left behind goes out with the next', async () => {
  const abort = vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementationOnce(function (this: IDBTransaction) {
    this.abort()
  })
  keyValues.setItem('token', 'kept')
  await saved()
  expect(abort).toHaveBeenCalledTimes(2)
  await loadKeyValues()
  expect(keyValues.getItem('token')).toBe('kept')
})

test('two open pages end up with the same entries, and neither writes over the other', async () => {
  const { module: other } = await openStorage()
  for (let count = 0; count < 20; count++) {
    keyValues.setItem('shared', `here ${count}`)
    other.keyValues.setItem('shared', `there ${count}`)
  }
  keyValues.setItem('mine', '1')
  other.keyValues.setItem('yours', '2')
  await vi.waitFor(() => {
    expect(keyValues.getItem('yours')).toBe('2')
    expect(other.keyValues.getItem('mine')).toBe('1')
    expect(other.keyValues.getItem('shared')).toBe(keyValues.getItem('shared'))
  }, 20_000)
  const shown = keyValues.getItem('shared')
  await loadKeyValues()
  expect(keyValues.getItem('shared')).toBe(shown)
})

test('a page that is just opening learns what another one writes meanwhile', async () => {
  keyValues.setItem('token', 'before')
  await saved()
  const { load, window } = openPage()
  const { subtle } = window.crypto
  const decrypt = subtle.decrypt.bind(subtle)
  let finish = () => {}
  const written = new Promise<void>((resolve) => {
    finish = resolve
  })
  const reading = new Promise<void>((resolve) => {
    subtle.decrypt = async (...args) => {
      resolve()
      await written
      return decrypt(...args)
    }
  })
  const other = await load<typeof import('./storage')>('/src/core/storage.ts')
  const opening = other.loadKeyValues()
  await reading
  keyValues.setItem('token', 'after')
  await saved()
  finish()
  await opening
  await vi.waitFor(() => expect(other.keyValues.getItem('token')).toBe('after'), 20_000)
})

test('a page whose session another one has ended starts anew; one that waits at the login stays', async () => {
  const login = await openStorage()
  keyValues.setItem('token', 'a')
  await saved()
  const home = await openStorage()
  keyValues.removeItem('token')
  await vi.waitFor(() => expect(home.hasRestarted()).toBe(true), 20_000)
  expect(login.hasRestarted()).toBe(false)
})

test('the default stands in for a missing or unreadable entry', () => {
  keyValues.setItem('token', 'no JSON')
  expect(getJSONFromLocalStorage('token', {})).toEqual({})
  expect(getJSONFromLocalStorage('nothing', [])).toEqual([])
  expect(getJSONFromLocalStorage('nothing')).toBeUndefined()
})

test("what isn't a list takes no list's place, and is read as none", () => {
  saveJSONInLocalStorage(null, 'payment_methods')
  expect(getJSONFromLocalStorage('payment_methods', [])).toEqual([])
  saveJSONInLocalStorage([{ id: 1 }], 'payment_methods')
  for (const odd of [null, undefined, {}]) saveJSONInLocalStorage(odd, 'payment_methods')
  expect(getJSONFromLocalStorage('payment_methods', [])).toEqual([{ id: 1 }])
})
