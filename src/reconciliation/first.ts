import { sideMenuSockets } from '../navigation/side_menu_sockets'
import { showConciliationsOption, showExternalConciliationsOption } from './rights'

// Home marks what can be reconciled.
sideMenuSockets.showConciliationsOption.plug(showConciliationsOption)
sideMenuSockets.showExternalConciliationsOption.plug(showExternalConciliationsOption)
