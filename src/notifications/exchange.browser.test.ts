import { beforeAll, expect, test, vi } from 'vitest'
import { drawPage } from '../../test/page'
import { globalConfig } from '../core/config/global'
import { useAccount } from '../core/files/account'
import { file_manager } from '../core/files/file_manager'
import type { Notification } from '../core/records/notification'
import { addToController, register } from '../core/registry'
import { apiProvider } from '../core/requests/api_provider'
import { noteServerTime } from '../core/server_time'
import { changeSession } from '../core/session_at_work'
import { keyValues } from '../core/storage'
import { syncController } from '../lifecycle/synchronization'
import { handleNewNotification, handleNotificationActionByType } from './actions'
import { getNotificationsFromLastUpdate, syncNotifications } from './exchange'
import { deleteZelCardPushNotification, getNotDeletedNotifications } from './notification_store'

const payment = (id: number) =>
  ({
    id,
    notification_type: 1,
    read: false,
    data: { expense_id: `e${id}`, expense: { _id: `e${id}` } },
  }) as Notification

beforeAll(async () => {
  await file_manager.initialize()
  useAccount('https://api.test', `notifications ${Date.now()}`)
  keyValues.setItem('token', 'token')
})

test('a message that comes by itself brings those before it along, and nothing back that was deleted', async () => {
  const saveNewExpenses = vi.fn()
  register('expenseRepository', { saveNewExpenses } as never)
  const list = [payment(1), payment(2)]
  const ask = vi.spyOn(apiProvider, 'sendRequest').mockResolvedValue({ status: 'ok', data: list })
  keyValues.setItem('push_notifications_last_syncDate', '2026-03-01 09:30:00')
  await handleNewNotification(payment(2), 'foreground')
  await deleteZelCardPushNotification('e2')
  noteServerTime('Sun, 01 Mar 2026 10:00:00 GMT')
  await getNotificationsFromLastUpdate()
  expect(ask.mock.lastCall?.[1]).toContain('last_notification_sync=2026-03-01T09:30:00')
  // By the clock of the service, however wrong that of the phone is.
  expect(keyValues.getItem('push_notifications_last_syncDate')).toMatch(/^2026-03-01 10:00:\d\d$/)
  expect((await getNotDeletedNotifications()).map(({ id }) => id)).toEqual([1])
  expect(saveNewExpenses.mock.calls).toEqual([[[{ _id: 'e1' }]]])
})

test('a tapped message stands in the list that it opens, also when the line is bad', async () => {
  drawPage()
  const listed = async () => (await getNotDeletedNotifications()).flatMap(({ id, read }) => (read ? [] : id))
  const open = vi.fn(async () => expect(await listed()).toContain(3))
  addToController({ push_notifications: open } as object)
  vi.spyOn(apiProvider, 'sendRequest').mockRejectedValue(new Error('no line'))
  await handleNewNotification({ ...payment(3), notification_type: 0 }, 'background')
  expect(open).toHaveBeenCalledOnce()
  // Its user has gone back meanwhile.
  await handleNewNotification({ ...payment(5), notification_type: 0 }, 'background', () => false)
  expect(open).toHaveBeenCalledOnce()
  expect(await listed()).toContain(5)
})

test('of a tapped message the service hears that it has been read, and nothing else that it claims', async () => {
  const claimed = { ...payment(6), notification_type: 2, data: { expense_picture_assigned: true } }
  await handleNewNotification(claimed, 'background')
  const send = vi.spyOn(apiProvider, 'sendRequest').mockRejectedValue(new Error('no line'))
  await syncNotifications()
  expect(send.mock.lastCall?.[3]).toMatchObject({
    notifications_to_set_as_read: expect.arrayContaining([6]),
    notifications_zel_card_to_set_as_assigned: [],
  })
})

test('who has gone on while the expenses came is not asked to merge two of them', async () => {
  const getExpenseByIds = vi.fn(async () => [])
  register('expenseRepository', { getExpenseByIds } as never)
  vi.spyOn(syncController, 'synchronize').mockImplementation(async () => {
    globalConfig.templates.current = 'newTicket'
    return true
  })
  await handleNotificationActionByType({ ...payment(4), notification_type: 8 })
  expect(getExpenseByIds).not.toHaveBeenCalled()
})

test('the service hears in nobody’s name what the one before has done to their messages', async () => {
  useAccount('https://api.test', 'nothing read yet')
  let letGo = () => {}
  const isHeld = new Promise<void>((resolve) => {
    letGo = resolve
  })
  const path = file_manager.getFileName('notifications')
  void navigator.locks.request(path, () => isHeld)
  const send = vi.spyOn(apiProvider, 'sendRequest').mockClear().mockResolvedValue({ status: 'ok', data: [] })
  const end = syncNotifications()
  await expect.poll(async () => (await navigator.locks.query()).pending?.some(({ name }) => name === path)).toBe(true)
  useAccount('https://api.test', 'next')
  changeSession()
  letGo()
  await end
  expect(send).not.toHaveBeenCalled()
})
