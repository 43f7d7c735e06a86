import './icons.css'
import { addSteps } from '../lifecycle/steps'
import { addScreens } from '../navigation/screens'
import { whenIdle } from '../platform/idle'
import { amountSockets } from '../ui/values/amounts'
import { getCurrenciesFromAPI, getCurrencySymbolOrCode } from './currencies'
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
  /** While the service is still asked for news. */
  startLoggedIn() {
    void loadHome()
    // Home asks for them again, and tells of a failure.
    listedExpenses().catch(() => undefined)
  },
  filesReady() {
    // Nobody waits for the currencies.
    whenIdle(getCurrenciesFromAPI)
  },
})
