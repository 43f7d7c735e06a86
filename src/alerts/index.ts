import './first'
import { addShared, late } from '../core/late'
import { addEvents, tap } from '../navigation/events'

declare module '../core/registry' {
  interface Modules {
    alertTypesCompanyController: typeof import('./first').alertTypesCompanyController
  }
}

const details = late(() => import('./alert_details'))

addShared(() => import('./shared'))
addEvents([['.js-show-expense-alert-details', tap, details.showAlertsDetailEventHandler]])
