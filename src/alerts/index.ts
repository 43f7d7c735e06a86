import { addShared, late } from '../core/late'
import { register } from '../core/registry'
import { addEvents, tap } from '../navigation/events'
import * as alertTypes from './alert_types'

declare module '../core/registry' {
  interface Modules {
    alertTypesCompanyController: typeof alertTypes
  }
}

const details = late(() => import('./alert_details'))
const warnings = late(() => import('./warnings_modal'))

register('alertTypesCompanyController', alertTypes)
addShared(() => import('./shared'))
addEvents([
  ['.accept-api-warnings', tap, warnings.acceptApiWarningsHandler],
  ['.js-show-expense-alert-details', tap, details.showAlertsDetailEventHandler],
])
