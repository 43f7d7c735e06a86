import { readSharedList } from '../../core/files/read_list'
import { featuresHere, late } from '../../core/late'
import type { Expense } from '../../core/records/expense'
import { modules } from '../../core/registry'

const sideMenu = late(() => import('../../navigation/draw_side_menu'), { first: true })

/** Draws the menu anew for the list on display: `type_id` as in `SideMenuData`. */
export async function drawSideMenu(type_id = -1): Promise<void> {
  // Only what they offer stands in the menu.
  await featuresHere()
  const [unread, expenses] = await Promise.all([
    modules.pushNotificationsRepository.getUnreadNotifications(),
    // Who has lost them needs the menu all the more.
    readSharedList<Expense>('tickets').catch(() => []),
  ])
  await sideMenu.renderSideMenu({
    unreadPushNotifications: unread.length,
    unreadPushNotificationsBadgeColor: await modules.pushNotificationsController.getBadgeColor(unread),
    type_id,
    expensesByType: Object.fromEntries(expenses.map((expense) => [expense.type_id, expense])),
  })
  await modules.companyController.loadHelpMenu()
}
