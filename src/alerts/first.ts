import { register } from '../core/registry'
import { downloadAlertTypesCompany, getAlertBadgeColor } from './alert_types'

export const alertTypesCompanyController = { downloadAlertTypesCompany, getAlertBadgeColor }

// Home marks the expenses that have alerts.
register('alertTypesCompanyController', alertTypesCompanyController)
