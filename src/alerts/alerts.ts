import { companyOfRecord } from '../core/current_user'
import type { AlertTypesCompany } from '../core/records/alert'
import { withAlert, withoutAlert } from './alert_records'
import { getAlertTypesCompanyByCompany } from './alert_types'
import {
  getAlertConfigByAlertTypeUserAndCategory,
  hasUserPermissionOnAlert,
  isDueAt,
  isPaymentMethodAllowed,
  isTypeAllowed,
} from './configuration'
import { rules } from './rules'
import { unlessItFails } from './rules/failing_rule'
import type { Checked, RuleContext } from './rules/rule'

const APP_SOURCE = 'app'

/**
 * The record with the alerts that the company's rules leave on it at a moment such as "onExpenseSave": new ones, those
 * that are still right, and those that the server has to take back.
 */
export function handleAlerts<Element extends Checked>(when: string, element: Element, context: RuleContext): Element {
  const company = companyOfRecord(element)
  if (!company) return element
  return getAlertTypesCompanyByCompany(company.id)
    .filter((type) => isDueAt(type.config?.when, when) && type.alert_type?.source === APP_SOURCE)
    .filter((type) => hasUserPermissionOnAlert(type, company))
    .reduce((checked, type) => unlessItFails(() => checkedBy(type, checked, context), checked), element)
}

function checkedBy<Element extends Checked>(type: AlertTypesCompany, element: Element, context: RuleContext): Element {
  const rule = rules[type.alert_types_id]
  if (!rule || rule.onlyWarns || !isPaymentMethodAllowed(type, element)) return element
  const config = getAlertConfigByAlertTypeUserAndCategory(type, element, rule.overriddenBy)
  if (rule.changeAlerts) return { ...element, alerts: rule.changeAlerts(type, config, element, context) }
  const isForType = rule.typesMatter === 'never' || isTypeAllowed(config, element)
  const isBroken = isForType && rule.isBroken(config, element, context)
  // Not every moment can tell: what has been found before stays.
  if (isBroken === undefined) return element
  const alerts = isBroken
    ? withAlert(element.alerts, type, { extraData: rule.extraData?.(config, element, context) })
    : withoutAlert(element.alerts, type)
  return alerts === element.alerts ? element : { ...element, alerts }
}
