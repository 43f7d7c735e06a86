import { expect, test } from 'vitest'
import type { Notification } from '../core/records/notification'
import { dayjs } from '../ui/dates'
import { withChangesSince } from './exchange'
import { groupByAge, notificationRow, withPlainMarkup } from './notification_rows'

const notification = (id: number, more: Partial<Notification> = {}) => ({ id, read: true, ...more }) as Notification

test('what is marked or arrives while the server answers outlives its list; what it has deleted goes', () => {
  const deleted = { deletedAt: '2026-03-01 10:00:00', unsync: true }
  const told = [notification(1), notification(2), notification(3, deleted)]
  const stored = [notification(1, deleted), notification(2), notification(3, deleted), notification(4)]
  const listed = [notification(2), notification(1)]
  expect(withChangesSince(told, stored, listed)).toEqual([notification(2), notification(1, deleted), notification(4)])
})

test('notifications are grouped by local days, newest first', () => {
  const now = dayjs('2026-03-20T12:00:00')
  const at = (id: number, local: string) =>
    notification(id, { created_at: dayjs(local).utc().format('YYYY-MM-DD HH:mm:ss') })
  const groups = groupByAge(
    [
      at(1, '2026-03-20T00:01:00'),
      at(2, '2026-03-20T11:00:00'),
      at(3, '2026-03-19T00:01:00'),
      at(4, '2026-03-13T13:00:00'),
      at(5, '2026-03-13T12:00:00'),
      at(6, '2026-02-18T12:00:00'),
    ],
    now,
  )
  const ids = Object.values(groups).map((group) => group.map(({ id }) => id))
  expect(ids).toEqual([[2, 1], [3], [4], [5], [6]])
})

test.each([
  ['<b>New</b><br/>', '<b>New</b><br>'],
  ['<img src=x onerror=alert(1)>', '&lt;img src&#x3D;x onerror&#x3D;alert(1)&gt;'],
  ['<b onclick="x">', '&lt;b onclick&#x3D;&quot;x&quot;&gt;'],
])('of the markup of a notification only emphasis stays: %s', (given, shown) => {
  expect(withPlainMarkup(given)).toBe(shown)
})

test.each([
  ['icon-bell', 'icon-bell'],
  ['icon-bell js-logout', 'icon-bell'],
  ['js-logout', 'icon-help'],
  [undefined, 'icon-help'],
])('the icon "%s" of a notification is the glyph "%s", and no button', (notification_icon, shown) => {
  expect(notificationRow(notification(1, { notification_icon }))).toMatchObject({ icon: shown })
})
