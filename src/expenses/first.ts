import './icons.css'
import { addSteps } from '../lifecycle/steps'
import { addScreens } from '../navigation/screens'
import { whenIdle } from '../platform/idle'
import { amountSockets } from '../ui/values/amounts'
import { getCurrenciesFromAPI, getCurrencySymbolOrCode } from './currencies'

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
  },
  filesReady() {
    // Nobody waits for the currencies.
    whenIdle(getCurrenciesFromAPI)
  },
})
