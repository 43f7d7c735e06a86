import { has } from 'lodash-es'
import { getCurrentUser, getCurrentUserActiveCompany } from '../../core/current_user'
import type { AlertConfig } from '../../core/records/alert'
import { computeField } from '../../ui/values/computed_fields'
import { compareFieldValue } from '../../ui/values/rule_operators'
import { type Checked, isNothing, type Rule, type RuleContext } from './rule'

interface FieldOfContext {
  /** Such as "$sheet.travel_id"; "sheet" is the report. */
  field?: string
  /** Broken by an empty field; without it, by a filled one. */
  check_empty?: boolean
  operator?: string
  value?: unknown
}

function fieldValue(field: string | undefined, element: Checked, context: RuleContext): unknown {
  const own = element as Record<string, unknown>
  const company = getCurrentUserActiveCompany()
  const user = getCurrentUser()
  const sheet = 'report' in context ? context.report : (own.report ?? own.sheet)
  return computeField(
    field,
    { user, current_user: own.user ?? user, company, current_company: own.company ?? company, element, sheet },
    null,
  )
}

const isComparison = (config: FieldOfContext) => has(config, 'operator') && has(config, 'value')

const dataOf = (config: AlertConfig, field_key: string | undefined, element: Checked, context: RuleContext) => ({
  message: config.message,
  field_key,
  field_value: fieldValue(field_key, element, context),
})

export const fieldOfContext: Rule<FieldOfContext> = {
  isBroken(config, element, context) {
    const { field, check_empty, operator, value } = config
    if (!field) return false
    const found = fieldValue(field, element, context)
    if (isNothing(found)) return Boolean(check_empty)
    return isComparison(config) ? compareFieldValue(found, operator, value) : !check_empty
  },
  extraData: (config, element, context) => dataOf(config, config.field, element, context),
}

const travel = '$sheet.travel_id'

export const reportWithoutTravel: Rule<FieldOfContext> = {
  isBroken(config, element, context) {
    const found = fieldValue(travel, element, context)
    if (isNothing(found) === Boolean(config.check_empty)) return true
    return !isNothing(found) && isComparison(config) && compareFieldValue(found, config.operator, config.value)
  },
  extraData: (config, element, context) => dataOf(config, travel, element, context),
}
