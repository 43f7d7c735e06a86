import { isPlainObject } from 'lodash-es'
import type { Expense } from '../core/records/expense'
import { type Notification, type NotificationData, notificationShape } from '../core/records/notification'
import { inShape } from '../core/records/shape'

/**
 * A message as it has come from outside, without what lists can't show: one such record would keep all others from being
 * seen. An expense that is left out is asked for when its user taps on the message. What the phone notes beside it, nobody
 * else can say: the service would hear of it as its user's doing.
 */
export function arrivedNotification(message: unknown): Notification | undefined {
  if (!isRecord<Notification>(message) || !Number.isInteger(Number(message.id ?? Number.NaN))) return undefined
  const { data, updatedAt, deletedAt, unsync, ...notification } = inShape(message, notificationShape)
  if (!isRecord<NotificationData>(data)) return notification as Notification
  const { expense, ...more } = data
  return { ...notification, data: isExpense(expense) ? { ...more, expense } : more } as Notification
}

const isRecord = <T>(value: unknown): value is Partial<T> => isPlainObject(value)

const isExpense = (value: unknown): value is Expense =>
  isRecord<Expense>(value) &&
  typeof value._id === 'string' &&
  value._id !== '' &&
  (value.date == null || typeof value.date === 'string') &&
  (value.alerts == null || (Array.isArray(value.alerts) && value.alerts.every(isPlainObject)))
