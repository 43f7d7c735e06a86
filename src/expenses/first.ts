import './icons.css'
import { readSharedList } from '../core/files/read_list'
import { addSteps } from '../lifecycle/steps'
import { addScreens } from '../navigation/screens'
import { amountSockets } from '../ui/values/amounts'
import { getCurrencySymbolOrCode } from './currency/currencies'

const loadHome = () => import('./lists/home_screen')

addScreens({
  home: {
    code: loadHome,
    first: true,
    root: true,
    header: 'menu:slide:search',
    footer: 'add',
  },
})
amountSockets.getCurrencySymbolOrCode.plug(getCurrencySymbolOrCode)

addSteps({
  sessionFound() {
    void loadHome()
    // Home asks for them again, and tells of a failure.
    for (const list of ['tickets', 'reports']) readSharedList(list).catch(() => undefined)
  },
})
