import './icons.css'
import { addSteps } from '../lifecycle/steps'
import { addScreens } from '../navigation/screens'
import { amountSockets } from '../ui/values/amounts'
import { getCurrencySymbolOrCode } from './currencies'
import { listedExpenses } from './listed_expenses'

const loadHome = () => import('./home_screen')

addScreens({
  home: {
    code: loadHome,
    first: true,
    root: true,
    header: 'menu:slide:search',
    footer: 'add',
    asksBeforeExit: true,
  },
})
amountSockets.getCurrencySymbolOrCode.plug(getCurrencySymbolOrCode)

addSteps({
  sessionFound() {
    void loadHome()
    // Home asks for them again, and tells of a failure.
    listedExpenses().catch(() => undefined)
  },
})
