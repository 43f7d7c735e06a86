import { companyOfRecord, getCurrentUser } from '../core/current_user'
import type { AlertConfig, AlertTypesCompany } from '../core/records/alert'
import { modules } from '../core/registry'
import {
  getAlertConfigByAlertTypeUserAndCategory,
  isDueAt,
  isPaymentMethodAllowed,
  isTypeAllowed,
} from './configuration'
import { fillMessage, messageOf } from './message'
import { rules } from './rules'
import { unlessItFails } from './rules/failing_rule'
import type { Checked, Rule, RuleContext } from './rules/rule'
import {
  asksToGoOn,
  showBlockingWarning,
  showNonBlockingWarning,
  type Warning,
  type WarningButtons,
} from './warnings_modal'

const REPORT_MODEL = 'App\\Model\\Report'

/**
 * Checks a record against the company's rules for a moment such as "onExpenseSave". False when one forbids it, or warns and
 * the user doesn't go on. `question`: a class of the button that does.
 */
export async function mayGoOn(
  element: Checked,
  when: string,
  context: RuleContext,
  question: string,
): Promise<boolean> {
  const warnings = findWarnings(element, when, context)
  return warnings.length === 0 || asksToGoOn(warnings, question)
}

/** The same for buttons that take over by themselves: true when there is something to warn of, and the modal on its way. */
export function handleWarnings(
  element: Checked,
  when: string,
  id?: string | null,
  context: RuleContext = {},
  { goOn, back }: WarningButtons = {},
): true | null {
  const warnings = findWarnings(element, when, { elementId: id, ...context })
  if (warnings.length === 0) return null
  if (warnings.some(({ blocking }) => blocking === true)) void showBlockingWarning(warnings, back)
  else void showNonBlockingWarning(warnings, id ?? '', { goOn, back })
  return true
}

export function findWarnings(element: Checked, when: string, context: RuleContext): Warning[] {
  const types = companyOfRecord(element)?.alert_types_company ?? []
  return types.flatMap((type) => unlessItFails(() => warningsOf(type, element, when, context), []))
}

function warningsOf(type: AlertTypesCompany, element: Checked, when: string, context: RuleContext): Warning[] {
  const rule = rules[type.alert_types_id]
  if (!rule || !type.active) return []
  const configFor = (one: Checked) => getAlertConfigByAlertTypeUserAndCategory(type, one, rule.overriddenBy)
  const config = configFor(element)
  if (!isDueAt(config.warning?.when, when)) return []
  const check = (one: Checked, ofEach?: true) =>
    isPaymentMethodAllowed(type, one) ? warningOf(rule, ofEach ? configFor(one) : config, one, context) : []
  // The rules for expenses look at those of the report, each by its name.
  const expenses = type.element_type === REPORT_MODEL ? [] : (context.relatedElements ?? [])
  const ofExpenses = expenses.flatMap((expense) =>
    check(expense, rule.isOfEachExpense).map((warning) => ({ ...warning, name: expense.name || expense.cif || '' })),
  )
  return [...ofExpenses, ...check(element)]
}

function warningOf(rule: Rule, config: AlertConfig, element: Checked, context: RuleContext): Warning[] {
  const { warning } = config
  const isForType = rule.typesMatter !== undefined || isTypeAllowed(config, element)
  if (!warning?.active || !isForType || !rule.isBroken(config, element, context)) return []
  const values = { ...config, ...rule.extraData?.(config, element, context) }
  const text = messageOf(warning.message) || rule.describe?.(config, element, context) || ''
  return [{ blocking: isBlocking(warning), text: fillMessage(text, values) }]
}

/** Whether a warning stops the user; some stop only certain people. */
function isBlocking({ blocking, users, roles }: NonNullable<AlertConfig['warning']>): boolean | undefined {
  if (!blocking || !(users || roles)) return blocking
  const role = modules.userController.getCurrentUserRoleId()
  return Boolean(users?.includes(getCurrentUser()?.id as number) || roles?.includes(role as number))
}
