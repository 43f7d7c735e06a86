import './notifications.css'
import { logError } from '../core/logging'
import { askBefore, say } from '../navigation/feedback'
import { app_history } from '../navigation/history'
import { feedbackModal } from '../navigation/modals'
import type { Tap } from '../navigation/routes'
import { handleAccordionEffect } from '../navigation/side_menu'
import { list_items } from '../ui/list_items'
import { getLocalizedString } from '../ui/localization'
import { currentPage, loader } from '../ui/page'
import { handleNotificationActionByType } from './actions'
import { updateNotificationsBadge } from './badge'
import { groupByAge, notificationRow } from './notification_rows'
import {
  findNotificationById,
  getNotDeletedNotifications,
  removeNotification,
  setNotificationsAsRead,
} from './notification_store'

export async function load() {
  const notifications = await getNotDeletedNotifications()
  const { today, yesterday, lastWeek, lastMonth, previous } = groupByAge(notifications)
  const groups = [
    { heading: 'lang-notifications-today', notifications: today },
    { heading: 'lang-notifications-yesterday', notifications: yesterday },
    { heading: 'lang-notifications-last-week', notifications: lastWeek },
    { heading: 'lang-notifications-last-month', notifications: lastMonth },
    { heading: 'lang-notifications-previous', notifications: previous },
  ]
  return {
    groups: groups
      .filter((group) => group.notifications.length > 0)
      .map((group) => ({ ...group, notifications: group.notifications.map(notificationRow) })),
  }
}

/** Marks everything as read: the user has seen the list. */
export async function afterRender(): Promise<void> {
  void list_items.initSwipe(currentPage().querySelectorAll<HTMLElement>('.js-list-item'))
  updateNotificationsBadge(await setNotificationsAsRead())
}

export function onPushNotificationItemPressed(row: HTMLElement): void {
  const text = document.getElementById(`${row.id}_description_container`)
  if (!text || row.classList.contains('js-swiped')) return
  row.ariaExpanded = String(handleAccordionEffect(text, row.querySelector('.icon-chevron')))
}

export function deletePushNotifications({ dataset }: HTMLElement): void {
  const title = getLocalizedString('lang-delete-push-notification')
  void askBefore(title, getLocalizedString('lang-delete-push-notification-confirmation'), {
    name: getLocalizedString('lang-ok'),
    data_attributes: { ruta: 'deletePushNotification', id: dataset.id ?? '' },
    color: 'bg-c-3 color-w-0100',
  })
}

/** The server learns of it with the next synchronization. */
export async function removePushNotification({ id = '' }: Tap): Promise<void> {
  loader('show')
  try {
    await removeNotification(id)
  } catch (error) {
    logError(error, 'DELETING_PUSH_NOTIFICATION_ERROR')
    loader('hide')
    say('problem', getLocalizedString('lang-error'))
    return
  }
  await feedbackModal('hide')
  app_history.reloadCurrentTemplate()
  say('done', getLocalizedString('lang-delete-push-notification-ok'), { time: 3000 })
}

export async function handleGenericNotificationAction({ dataset }: HTMLElement): Promise<void> {
  const notification = await findNotificationById(dataset.id ?? '')
  if (notification) await handleNotificationActionByType(notification)
}
