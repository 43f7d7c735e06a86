import { register } from '../core/registry'
import * as alertTypes from './alert_types'

// Home marks the expenses that have alerts.
register('alertTypesCompanyController', alertTypes)
