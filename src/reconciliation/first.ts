import { sideMenuSockets } from '../navigation/side_menu_rules'
import { getUserCards } from './cards'

// Home marks what can be reconciled.
sideMenuSockets.getUserCards.plug(getUserCards)
