import './alerts.css'
import { register } from '../core/registry'
import { addHelpers } from '../ui/templates'
import { getAlertDescription } from './alert_details'
import { getAlertBadgeColor } from './alert_types'
import { handleAlerts } from './alerts'
import { mapApiWarningsToLocal } from './api_warnings'
import { userCompanyHasAlertType } from './configuration'
import { handleWarnings, mayGoOn } from './warnings'
import { asksToGoOn, showBlockingWarning } from './warnings_modal'

const alertController = { handleAlerts, userCompanyHasAlertType }
const warningsController = {
  handleWarnings,
  mayGoOn,
  mapApiWarningsToLocal,
  showBlockingWarning,
  asksToGoOn,
}

declare module '../core/registry' {
  interface Modules {
    alertController: typeof alertController
    warningsController: typeof warningsController
  }
}

register('alertController', alertController)
register('warningsController', warningsController)
addHelpers({ getAlertBadgeColor, getAlertDescription })
