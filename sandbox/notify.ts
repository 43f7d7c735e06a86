/*
 * Turns one status change of a filed record into notifications pushed onto the shared state. The
 * owner hears of it first, unless the owner made the move; a status of type IN_REVIEW then also
 * goes to the other users for whom `actionsOf` finds something to do. Every message passes through
 * `tell`, which touches its receiver and fills in the common fields.
 */
import type { Notification } from '../src/core/records/notification.ts'
import type { Person, State } from './state.ts'
import { touch, utc } from './state.ts'
import { actionsOf, type Filed } from './workflow.ts'

const IN_REVIEW = 1
const REFUSED = 2

/** Tells the owner of a report or an advance payment, and who can take it further, that somebody has moved it on. */
export function notifyMove(
  state: State,
  record: Filed & { name: string },
  status: { name: string; type_id: number } | undefined,
  by: Person,
): void {
  // This comes before the status check, so the owner is touched even when no status is given and
  // nobody is told.
  touch(state, record.user_id)
  if (!status) return
  const owner = state.users.find(({ id }) => id === record.user_id)
  if (owner && owner !== by) {
    const isRefused = status.type_id === REFUSED
    tell(state, owner, {
      notification_level: isRefused ? 2 : 0,
      notification_icon: isRefused ? 'icon-warning' : 'icon-check',
      title: `${record.name}: ${status.name.toLowerCase()}`,
      body: `${by.name} lo ha revisado.`,
    })
  }
  if (status.type_id !== IN_REVIEW) return
  const isNext = (user: Person) => user !== owner && user !== by && actionsOf(state, user, record).length > 0
  for (const approver of state.users.filter(isNext))
    tell(state, approver, {
      notification_level: 1,
      notification_icon: 'icon-doc',
      title: record.name,
      body: `${owner?.name} espera su revisión.`,
    })
}

function tell(state: State, user: Person, message: Partial<Notification>): void {
  touch(state, user.id)
  // Ids grow from the highest one present: 3 and 7 give 8, and the 0 makes an empty list start at
  // 1. The message is spread last, so its fields win over the defaults.
  state.notifications.push({
    id: 1 + Math.max(0, ...state.notifications.map((one) => one.id)),
    user_id: user.id,
    notification_type: 0,
    created_at: utc(),
    read: false,
    ...message,
  } as Notification)
}
