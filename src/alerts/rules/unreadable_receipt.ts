import { get, isObject, uniq } from 'lodash-es'
import type { AlertConfig, AlertLevel } from '../../core/records/alert'
import type { ReadReceipt } from '../../core/records/expense'
import { networkInfoProvider } from '../../core/requests/network_info'
import { findText } from '../../ui/localization'
import { withAlert } from '../alert_records'
import { findAlertLevelById } from '../alert_types'
import { type Checked, isNothing, type Rule, type RuleContext } from './rule'

type Fields = string | unknown[]

/** Companies name the receipt's number in many ways. */
const numberNames = ['ticket_number', 'ticketNumber', 'num_ticket', 'number']

const labels: Record<string, string> = {
  date: 'lang-date',
  cif: 'lang-cif',
  amount: 'lang-amount',
  ticket_num: 'lang-ticket-number',
}

const labelOf = (field: string) => findText(labels[field] ?? field, field)

function fieldsIn(...lists: (Fields | undefined)[]): string[] {
  const names = lists.flat().filter((name): name is string => typeof name === 'string' && name !== '')
  const fields = names.map((name) => name.replace(/^ocr\./, ''))
  return uniq(fields.map((field) => (numberNames.includes(field) ? 'ticket_num' : field)))
}

const firstFilled = <Item>(...lists: (Item[] | undefined)[]): Item[] =>
  lists.find((list) => Array.isArray(list) && list.length > 0) ?? []

type Range = number | { [bound in 'min' | 'gte' | 'from' | 'max' | 'lte' | 'to']?: number }

/** One of the company's conditions for a receipt that can't be read. */
interface ReadingRule {
  id?: string | number
  /** A text, or the key of one. */
  description?: string
  alert_level?: AlertLevel
  alertLevel?: AlertLevel
  level_id?: number
  anyField?: boolean
  specificFields?: Fields
  fields?: Fields
  ocr_fields?: Fields
  fields_to_check?: Fields
  fieldsToCheck?: Fields
  /** How many fields are missing ... */
  missing_count?: Range
  numMatches?: number
  /** ... or which. */
  missing_fields?: Fields
  when_missing?: { missing_count?: Range; count?: Range; fields?: Fields }
  operator?: string
  match?: string
}

interface Unreadable {
  offline_check?: boolean
  ocr_fields?: Fields
  ocr_rules?: ReadingRule[]
  rules?: ReadingRule[]
  fieldsToCheck?: Fields
  ocr_fields_universe?: Fields
  config?: { check_fields_from_expense?: boolean; rules?: ReadingRule[]; fieldsToCheck?: Fields }
}

interface TriggeredRule {
  id: string | number
  level?: AlertLevel
  missing: string[]
  description?: string
}

const ownFields = ({ fields, ocr_fields, fields_to_check, specificFields, fieldsToCheck }: ReadingRule) =>
  fieldsIn(fields, ocr_fields, fields_to_check, specificFields, fieldsToCheck)

const isNumber = (value: unknown): value is number => typeof value === 'number'

function boundsOf(range: unknown): [least: number, most: number] | undefined {
  if (isNumber(range)) return [range, range]
  if (!isObject(range)) return undefined
  const { min, gte, from, max, lte, to }: Exclude<Range, number> = range
  const [least, most] = [min ?? gte ?? from, max ?? lte ?? to]
  if (!isNumber(least) && !isNumber(most)) return undefined
  return [isNumber(least) ? least : 0, isNumber(most) ? most : Number.POSITIVE_INFINITY]
}

/** The missing fields that a condition is about; nothing when it isn't met. */
function missingFor(rule: ReadingRule, all: string[], isMissing: (field: string) => boolean): string[] | undefined {
  const { anyField, specificFields, missing_count, when_missing, numMatches, missing_fields, operator, match } = rule
  const examined = anyField ? all : firstFilled(fieldsIn(specificFields), ownFields(rule), all)
  const missing = examined.filter(isMissing)
  const bounds =
    boundsOf(missing_count) ??
    boundsOf(when_missing?.missing_count) ??
    boundsOf(when_missing?.count) ??
    boundsOf({ min: numMatches })
  if (bounds) return missing.length >= bounds[0] && missing.length <= bounds[1] ? missing : undefined
  const wanted = fieldsIn(missing_fields ?? when_missing?.fields)
  const found = wanted.filter((field) => missing.includes(field))
  const isMet = String(operator ?? match).toLowerCase() === 'any' || found.length === wanted.length
  return isMet && found.length > 0 ? found : undefined
}

/** Which of the company's conditions the reading of a picture meets. */
export function evaluateOcrUnreadable(
  config: AlertConfig & Unreadable,
  ocr: ReadReceipt,
  element: Checked,
  typeLevel?: AlertLevel | null,
): TriggeredRule[] {
  const nested = config.config
  const source = nested?.check_fields_from_expense ? element : ocr
  const isMissing = (field: string) => isNothing(get(source, field))
  const simple = fieldsIn(config.ocr_fields)
  const several = firstFilled(config.ocr_rules, nested?.rules, config.rules)
  const all = firstFilled(
    fieldsIn(nested?.fieldsToCheck),
    fieldsIn(config.fieldsToCheck),
    fieldsIn(config.ocr_fields_universe),
    uniq(several.flatMap((rule) => (rule ? ownFields(rule) : []))),
    simple,
    ['amount', 'date', 'cif', 'ticket_num'],
  )
  const oldForm = { id: 'legacy_ocr_fields', specificFields: simple, missing_count: { min: 1 } }
  return firstFilled<ReadingRule>(several, simple.length > 0 ? [oldForm] : []).flatMap((rule, index) => {
    const missing = rule && missingFor(rule, all, isMissing)
    if (!missing) return []
    const { id, description, alert_level, alertLevel, level_id } = rule
    const named = isNumber(level_id) ? (findAlertLevelById(level_id) ?? { id: level_id, color: '' }) : undefined
    const level = alert_level ?? alertLevel ?? named ?? typeLevel ?? undefined
    return { id: id ?? description ?? `rule_${index}`, level, missing, description }
  })
}

const textData = (missing: string[]) => ({
  numMissing: String(missing.length),
  missingFields: missing.map(labelOf).join(', '),
})

/** Only a picture can be unreadable, once it was tried. Nobody is blamed for a network or a service that is down. */
function findUnreadable(
  config: AlertConfig & Unreadable,
  element: Checked,
  { ocr }: RuleContext,
  typeLevel?: AlertLevel | null,
): TriggeredRule[] {
  if (!ocr?.local_path) return []
  const isTried = !ocr.unread || config.config?.check_fields_from_expense
  const isChecked = config.offline_check || (networkInfoProvider.isOnline() && isTried)
  return isChecked ? evaluateOcrUnreadable(config, ocr, element, typeLevel) : []
}

export const unreadableReceipt: Rule<Unreadable> = {
  typesMatter: 'never',
  isBroken: (...given) => findUnreadable(...given).length > 0,
  extraData: (...given) => textData(uniq(findUnreadable(...given).flatMap(({ missing }) => missing))),
  describe(...given) {
    const severity = ({ level }: TriggeredRule) => level?.id ?? Number.POSITIVE_INFINITY
    const severest = findUnreadable(...given).reduce((one, other) => (severity(other) >= severity(one) ? other : one))
    return findText(severest.description ?? '', severest.description)
  },

  /** Each condition that is met has an alert of its own. */
  changeAlerts(type, config, element, context) {
    const alerts = element.alerts ?? []
    if (!context.ocr) return alerts
    const found = findUnreadable(config, element, context, type.alert_level)
    const isStillRight = (id: unknown) => found.some((rule) => rule.id === id)
    const left = alerts.filter(
      ({ alert_types_company_id, deleted_at, extra_data }) =>
        alert_types_company_id !== type.id || deleted_at || isStillRight(extra_data?.rule_id),
    )
    return found.reduce((current, { id, level, missing, description }) => {
      const extraData = {
        rule_id: id,
        missing_fields: missing,
        missing_count: missing.length,
        message: config.warning?.message ?? null,
        ...textData(missing),
      }
      return withAlert(current, type, { extraData, level, description })
    }, left)
  },
}
