import { addShared } from '../core/late'
import { keyValues } from '../core/storage'
import { addSteps } from '../lifecycle/steps'
import { sideMenuSockets } from '../navigation/side_menu_rules'
import { getUserCards } from './cards'

addShared(() => import('./shared'))
sideMenuSockets.getUserCards.plug(getUserCards)

addSteps({
  /** Who comes next begins with a card and a filter of their own. */
  logout() {
    for (const name of ['selectedCard', 'movementsFilters']) keyValues.removeItem(name)
  },
})
