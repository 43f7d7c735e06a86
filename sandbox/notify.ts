import type { Person, State } from './state.ts'
import { touch, utc } from './state.ts'

/** Tells the owner of a report or an advance payment that somebody else has moved it on. */
export function notifyOwner(
  state: State,
  { user_id, name }: { user_id: number; name: string },
  status: { name: string; type_id: number } | undefined,
  by: Person,
): void {
  touch(state, user_id)
  if (by.id === user_id || !status) return
  const isRefused = status.type_id === 2
  state.notifications.push({
    id: 1 + Math.max(0, ...state.notifications.map((one) => one.id)),
    user_id,
    notification_type: 0,
    notification_level: isRefused ? 2 : 0,
    notification_icon: isRefused ? 'icon-warning' : 'icon-check',
    title: `${name}: ${status.name.toLowerCase()}`,
    body: `${by.name} lo ha revisado.`,
    created_at: utc(),
    read: false,
  })
}
