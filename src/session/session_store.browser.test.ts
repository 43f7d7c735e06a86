import { expect, test, vi } from 'vitest'
import '../alerts'
import { globalConfig } from '../core/config/global'
import { sessionFolder } from '../core/files/account'
import type { User } from '../core/records/user'
import { keyValues, loadKeyValues, saved, saveJSONInLocalStorage } from '../core/storage'
import { Store } from '../core/store'
import { app_history } from '../navigation/history'
import { readAll } from '../platform/database'
import { beginDelegation, closeSession, endDelegation, openSession } from './session_store'

const profileOf = (id: number) => ({ user: { id } as User, allCompanies: [], allDepartments: [] })
const logIn = (id: number) => openSession(profileOf(id), { access_token: `token-${id}` })
const actForColleague = () =>
  beginDelegation({ id: '1', delegator_id: '2', delegation_company: '11' }, profileOf(2), { access_token: 'token-2' })

test('nobody is shown the team list of whoever was at work before', async () => {
  await loadKeyValues()
  await logIn(1)
  for (const change of [
    actForColleague,
    endDelegation,
    async () => {
      await closeSession()
      Store.setData('myTeamReports', { reports: ['an answer that was late'] })
      await logIn(3)
    },
  ]) {
    Store.setData('myTeamReports', { reports: ['of the one before'] })
    await change()
    expect(Store.getData('myTeamReports')).toBeNull()
  }
})

test('a login ends what another page does for a colleague', async () => {
  await loadKeyValues()
  await logIn(1)
  actForColleague()
  await logIn(1)
  expect(sessionFolder()).toMatch(/\/1$/)
})

test('whoever comes back finds what the phone kept for them, and nobody else does', async () => {
  await loadKeyValues()
  await logIn(1)
  keyValues.setItem('categories', 'of the first')
  globalConfig.url_to_handle = 'zelvantoapp://expense/e1'
  app_history.savePendingNotificationAction('message', ['e1'], 1)
  const kept = () => [
    keyValues.getItem('categories'),
    globalConfig.url_to_handle,
    app_history.pending_notification_action?.params,
  ]
  const own = kept()

  actForColleague()
  expect(kept()).toEqual([null, '', undefined])
  endDelegation()
  expect(kept()).toEqual(own)

  await logIn(2)
  expect(kept()).toEqual([null, '', undefined])
  keyValues.setItem('categories', 'of the second')
  await logIn(1)
  expect(kept()).toEqual(own)
  expect(keyValues.getItem('token')).toBe('token-1')
})

test('a logout leaves nothing that opens a service in the name of whoever was at work, nor of their colleague', async () => {
  await loadKeyValues()
  for (const isForColleague of [false, true]) {
    await logIn(1)
    saveJSONInLocalStorage({ access_token: 'secret' }, 'dextano_token')
    if (isForColleague) {
      actForColleague()
      saveJSONInLocalStorage({ access_token: 'secret' }, 'dextano_attachment_token')
    }
    await closeSession()
    expect(keyValues.keys().filter((key) => /secret|token-/.test(keyValues.getItem(key)!))).toEqual([])
  }
})

test.each([false, true])(
  'a logout on a full phone holds at the next start (for a colleague: %s)',
  async (isForColleague) => {
    await loadKeyValues()
    await logIn(1)
    if (isForColleague) actForColleague()
    await saved()
    const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore) {
      this.transaction.abort()
      throw new DOMException('There is no room', 'QuotaExceededError')
    })
    keyValues.setItem('banners', 'one more is closed')
    await closeSession()
    put.mockRestore()
    const stored = await readAll('entries')
    expect(stored.filter(([, { bytes }]) => /token-/.test(new TextDecoder().decode(bytes)))).toEqual([])
  },
)
