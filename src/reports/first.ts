import { register } from '../core/registry'
import * as reportStatusRepository from './report_status_repository'
import * as workflows from './workflows'

// Home names the statuses of reports.
register('reportStatusRepository', reportStatusRepository)
register('workflows', workflows)
