import { getCurrentUser, getCurrentUserActiveCompany, isDelegatedSession } from '../core/current_user'
import { part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { hasRoute } from './routes'
import { menuEntries, type SideMenuData } from './side_menu_entries'
import { sideMenuSockets } from './side_menu_sockets'
import './side_menu.css'
import '../vistas/partials/side_menu.hbs'

/** Draws the menu; home and the reports screen call it each time they open. */
export function renderSideMenu(data: SideMenuData): void {
  const isDelegated = isDelegatedSession()
  const delegations = sideMenuSockets.countDelegations()
  loadPartialTemplate('side_menu', part('.menu-aside'), {
    user: getCurrentUser(),
    isDelegated,
    canOpenProfile: !isDelegated && hasRoute('profile'),
    delegations,
    delegationsLabel: delegations > 1 ? 'lang-delegation-plural' : 'lang-delegation-singular',
    company: getCurrentUserActiveCompany()?.name,
    cardDigits: sideMenuSockets.cardDigits(),
    entries: menuEntries(data),
    canSynchronize: hasRoute('synchronize'),
    hasNotifications: hasRoute('push_notifications'),
    showsBadge: !isDelegated && data.unreadPushNotifications !== 0,
    ...data,
  })
}
