import { globalConfig } from '../core/config/global'
import { DeviceProvider } from '../core/device_provider'
import { logError } from '../core/logging'
import { REJECTED } from '../core/records/report_status'
import { modules } from '../core/registry'
import { getLocalizedString } from '../ui/localization'
import { getVariableTranslationText } from '../ui/server_names'
import { escapeMarkup, safeMarkup } from '../ui/templates'
import { expenseStatusKey } from './labels'

const { tickets, reports, advance_payments } = globalConfig
const tables = { tickets, reports, advance_payments }
type StatusEntity = keyof typeof tables

interface NamedStatus {
  name: string
  type_id: number
}

/** Companies name their own statuses of reports and advances; expenses have fixed ones. */
function companyStatus(id: number, entity: StatusEntity): NamedStatus | undefined {
  const { findReportStatus, findAdvancePaymentStatus } = modules.workflows
  return entity === 'reports' ? findReportStatus(id) : findAdvancePaymentStatus(id)
}

function companyStatusName(id: number, entity: StatusEntity): string {
  const status = companyStatus(id, entity)
  return status ? getVariableTranslationText(status.name, 'lang-status') : ''
}

export function getStatusText(id: number, entity: StatusEntity, source?: unknown) {
  try {
    const isAndroid = !globalConfig.web && new DeviceProvider().checkPlatform('android')
    const key = entity === 'tickets' ? expenseStatusKey(id, source) : ''
    const text = entity === 'tickets' ? getLocalizedString(key) : companyStatusName(id, entity)
    const classes = ['tag-lang', isAndroid && 'vertical-align-s', key].filter(Boolean).join(' ')
    return safeMarkup(`<span class="${classes}">${escapeMarkup(text)}</span>`)
  } catch (error) {
    logError(error, 'helpers.getStatusText')
    return ''
  }
}

export const leadsToRefusal = (statusId: number, entity: StatusEntity): boolean =>
  companyStatus(statusId, entity)?.type_id === REJECTED

/** Reports and advances take their colour from what the status means. */
export function getStatusBgColor(id: number, entity: StatusEntity): string {
  try {
    const type = entity === 'tickets' ? id : (companyStatus(id, entity)?.type_id ?? id)
    return tables[entity].status_bg_color[type] ?? ''
  } catch (error) {
    logError(error, 'helpers.getStatusBgColor')
    return ''
  }
}
