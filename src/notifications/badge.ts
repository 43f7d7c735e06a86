import type { Notification } from '../core/records/notification'
import { filterUnreadNotifications } from './notification_store'

const colors = ['bg-color-w-0100', 'bg-c-2', 'bg-c-3']

/** The highest level decides. */
export function getBadgeColor(notifications: Notification[]): string {
  const level = Math.max(...notifications.map(({ notification_level }) => Number(notification_level) || 0))
  return colors[level] ?? 'bg-color-w-0100'
}

/** How many of the list are unread, beside the menu's entry. */
export function updateNotificationsBadge(notifications: Notification[]): void {
  const badge = document.getElementById('notifications-badge-side-menu')
  if (!badge) return
  const unread = filterUnreadNotifications(notifications)
  badge.classList.remove('display-f', 'display-n', ...colors)
  badge.classList.add(...(unread.length > 0 ? ['display-f', getBadgeColor(unread)] : ['display-n']))
  badge.textContent = String(unread.length)
}
