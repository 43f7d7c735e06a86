import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import type { Notification } from '../core/records/notification'
import { runSteps } from '../lifecycle/steps'
import { dayjs } from '../ui/dates'

/**
 * The notifications of the user at work, with what they have done to them. A deleted one stays until the server has
 * heard of it.
 */
const file = 'notifications'

const now = () => dayjs().format('YYYY-MM-DD HH:mm:ss')

export const getPushNotifications = (): Promise<Notification[]> => readList<Notification>(file)

/** Never rejects: without a readable list there are none. */
export async function getNotDeletedNotifications(): Promise<Notification[]> {
  try {
    return (await getPushNotifications()).filter(({ deletedAt }) => !deletedAt)
  } catch (error) {
    logError(error, 'GETTING_PUSH_NOTIFICATIONS_ERROR')
    return []
  }
}

export const filterUnreadNotifications = (notifications: Notification[]): Notification[] =>
  notifications.filter(({ read, deletedAt }) => read === false && !deletedAt)

export const getUnreadNotifications = async (): Promise<Notification[]> =>
  filterUnreadNotifications(await getNotDeletedNotifications())

export async function findNotificationById(id: number | string): Promise<Notification | undefined> {
  return (await getNotDeletedNotifications()).find((notification) => notification.id === Number(id))
}

/** Reads, changes and writes the list as one step; its order is the server's. */
export const changeNotifications = (
  change: (notifications: Notification[]) => Notification[],
): Promise<Notification[]> => file_manager.changeJSONInFile(file, change, null)

/** Marks some for the next synchronization. Without a list there is nothing to mark. */
async function mark(
  isMeant: (notification: Notification) => boolean,
  change: (notification: Notification) => Partial<Notification>,
): Promise<Notification[]> {
  if (!(await file_manager.existsFile(`${file}.json`))) return []
  return changeNotifications((notifications) =>
    notifications.map((one) => (isMeant(one) ? { ...one, ...change(one), unsync: true } : one)),
  )
}

export const removeNotification = (id: number | string): Promise<Notification[]> =>
  mark(
    (one) => one.id === Number(id),
    () => ({ deletedAt: now() }),
  )

export const setNotificationsAsRead = (): Promise<Notification[]> =>
  mark(
    ({ read }) => read !== true,
    () => ({ read: true, updatedAt: now() }),
  )

/** The expense has been deleted, and the notification about it goes with it. */
export async function deleteZelCardPushNotification(expenseId: string): Promise<Notification[]> {
  try {
    return await mark(
      ({ data }) => data?.expense_id === expenseId,
      () => ({ deletedAt: now() }),
    )
  } catch (error) {
    logError(error, 'DELETING_ZEL_CARD_PUSH_NOTIFICATION_ERROR')
    return []
  }
}

/** The expense has got its photo. */
export const updateZelCardPushNotification = (expenseId: string): Promise<Notification[]> =>
  mark(
    ({ data }) => data?.expense_id === expenseId,
    ({ data }) => ({ data: { ...data, expense_picture_assigned: true }, updatedAt: now() }),
  )

/** Adds those that are not on the phone yet; what the user has done to the others stays. */
export async function saveNewPushNotifications(arrived: Notification[]): Promise<Notification[]> {
  const notifications = await changeNotifications((stored) => [
    ...stored,
    ...arrived.filter(({ id }) => !stored.some((one) => one.id === Number(id))),
  ])
  if (arrived.length > 0) await runSteps('notified')
  return notifications
}
