import { expect, test, vi } from 'vitest'
import { addToController } from '../core/registry'
import { keyValues } from '../core/storage'
import { app_history } from '../navigation/history'
import { openPushMessage } from './first_screen'

const openExpense = async () => app_history.resetHistory('camera', [])

test.each([
  ['opens its expense', openExpense, 0],
  ['shows nothing', async () => undefined, 1],
  ['fails', () => Promise.reject(new Error('The expense is gone')), 1],
])('something is on the screen after a push message that %s', async (_what, handleNewNotification, homes) => {
  const home = vi.fn()
  keyValues.setItem('token', 'anybody')
  addToController({ handleNewNotification, home } as object)
  app_history.savePendingNotificationAction('handleNewNotification', [], 1)
  expect(await openPushMessage(1)).toBe(true)
  expect(home).toHaveBeenCalledTimes(homes)
  expect(await openPushMessage(1)).toBe(false)
})
