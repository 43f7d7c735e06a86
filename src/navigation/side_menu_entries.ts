import type { TextKey } from '../core/text_keys'
import { appStatusManager } from '../ui/status_store'

/** What the menu is drawn with beside what it reads itself. */
export interface SideMenuData {
  unreadPushNotifications: number
  unreadPushNotificationsBadgeColor: string
  /** The list on display: -1 all expenses, 0 receipts, 1 invoices, 2 mileage, 4 allowances, 3 reports. */
  type_id: number
  expensesByType: Record<string, unknown>
}

export interface MenuEntry {
  /** The text's key. */
  label: TextKey
  icon: string
  /** Without one a tap opens and closes the group. */
  route?: string
  /** For the route "home", as JSON. */
  filters?: string
  isCurrent?: boolean
  group?: { id: string; entries: (MenuEntry | false)[] }
  /** Set apart from the app's own entries. */
  isSpecial?: boolean
}

/** False for who doesn't get to see it. */
type Entry = (data: SideMenuData) => MenuEntry | false

const entries: { place: number; entry: Entry }[] = []

/** The places count from the top. */
export function addMenuEntry(place: number, entry: Entry): void {
  entries.push({ place, entry })
  entries.sort((one, other) => one.place - other.place)
}

const offered = (entries: (MenuEntry | false)[]) => entries.filter((entry) => entry !== false)

/** The entries for this user, from the top. */
export const menuEntries = (data: SideMenuData) =>
  offered(entries.map(({ entry }) => entry(data))).map(({ group, ...entry }) => ({
    ...entry,
    group: group && {
      id: group.id,
      isOpen: appStatusManager.getStatus(`side-menu.${group.id}`).isOpen ?? false,
      entries: offered(group.entries),
    },
  }))
