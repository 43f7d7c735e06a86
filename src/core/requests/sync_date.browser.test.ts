import { expect, test, vi } from 'vitest'
import { type Api, until } from '../../../test/api'
import { startSession } from '../../../test/session'
import { keyValues, syncDate } from '../storage'
import { apiProvider } from './api_provider'
import { asOneChange, beginSync, endSync, moveLastSyncDate, questionForNews } from './sync_date'

const longAgo = '2024-03-05 09:00:00'

/** A service that knows when something was changed last, not by whom; and a phone that has known everything since long ago. */
function startPhone(answer: Api = () => ({ body: { status: 'ok' } })) {
  let changed = '2024-01-01 09:00:00'
  const changeElsewhere = (when = syncDate(new Date())) => {
    changed = when
  }
  const { requests } = startSession(async (request) => {
    const since = new URLSearchParams(request.body).get('last_sync_at') ?? ''
    if (request.path === '/api/me/lastSync') return { body: { status: 'ok', data: { is_sync: changed <= since } } }
    const reply = await answer(request)
    if (request.method !== 'GET') changeElsewhere()
    return reply
  })
  keyValues.setItem('last_sync_at', longAgo)
  return { requests, changeElsewhere }
}

const save = () => apiProvider.sendRequest('PUT', '/api/expenses/e1', {}, { amount: 1 })
const saveAndFollow = () => save().then(moveLastSyncDate)
/** What the next start asks. */
const isUpToDate = () => apiProvider.isQuiet(questionForNews())

test.each<[string, () => Promise<unknown>]>([
  ['one request', saveAndFollow],
  ['several requests', () => asOneChange(() => save().then(save)).then(moveLastSyncDate)],
  ['one after another', () => saveAndFollow().then(saveAndFollow)],
  ['several at once', () => Promise.all([saveAndFollow(), saveAndFollow(), saveAndFollow()])],
  [
    'a synchronization',
    () =>
      beginSync(async () => undefined)
        .then(saveAndFollow)
        .then(() => endSync(true)),
  ],
])('after changes of one’s own alone, made with %s, a start has nothing to fetch', async (_how, change) => {
  startPhone()
  await change()
  await expect(isUpToDate()).resolves.toBe(true)
})

test('what others have changed before stays news, whatever its user changes afterwards', async () => {
  const { changeElsewhere } = startPhone()
  changeElsewhere('2024-03-05 09:00:01')
  await saveAndFollow()
  await saveAndFollow()
  expect(keyValues.getItem('last_sync_at')).toBe(longAgo)
})

test.each([
  ['hasn’t followed', 200],
  ['has had no answer to', 503],
])('a change that the phone %s stays news after the next one', async (_what, first) => {
  let status = first
  startPhone(() => ({ status, body: { status: 'ok' } }))
  await save().catch(() => undefined)
  status = 200
  await saveAndFollow()
  expect(keyValues.getItem('last_sync_at')).toBe(longAgo)
})

test('a change whose answer is lost stays news also after one that was made beside it', async () => {
  let isOtherDone = false
  startPhone(async ({ path }) => {
    if (path === '/api/expenses/e1') return { body: { status: 'ok' } }
    await until(() => isOtherDone)
    return { status: 503 }
  })
  const lost = apiProvider.sendRequest('PUT', '/api/reports/r1', {}, { name: 'May' }).catch(() => undefined)
  await saveAndFollow()
  isOtherDone = true
  await lost
  expect(keyValues.getItem('last_sync_at')).toBe(longAgo)
})

test.each([true, false])('while a picture is on its way, others have made a change: %s', async (isNews) => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const { requests, changeElsewhere } = startPhone(async () => {
    if (isNews) changeElsewhere()
    await vi.advanceTimersByTimeAsync(5000)
    await until(() => requests.filter(({ path }) => path === '/api/me/lastSync').length > 1)
    return { body: { status: 'ok' } }
  })
  await saveAndFollow().finally(vi.useRealTimers)
  await expect(isUpToDate()).resolves.toBe(!isNews)
})

test('what others change while a synchronization runs comes with the next one', async () => {
  const { changeElsewhere } = startPhone()
  await beginSync(async () => undefined)
  const begun = syncDate(new Date())
  await until(() => syncDate(new Date()) > begun)
  changeElsewhere()
  await saveAndFollow()
  endSync(true)
  await expect(isUpToDate()).resolves.toBe(false)
})

test('what a synchronization has failed to bring stays news, although its user has changed something meanwhile', async () => {
  const { changeElsewhere } = startPhone()
  changeElsewhere('2024-03-05 09:00:01')
  await beginSync(async () => undefined)
  await save()
  endSync(false)
  moveLastSyncDate()
  await expect(isUpToDate()).resolves.toBe(false)
})

test('a phone that still lacks everything asks for no news', async () => {
  const { requests } = startPhone()
  keyValues.removeItem('last_sync_at')
  await saveAndFollow()
  expect(requests).toHaveLength(1)
  expect(keyValues.getItem('last_sync_at')).toBe(null)
})
