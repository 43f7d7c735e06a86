import { get, isObject } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import { fieldPermission } from '../core/field_permissions'
import { ocr } from '../core/receipt_reading'
import type { LocalizedMessage } from '../core/records/alert'
import type { CustomField, ExternalListItem, FieldPermission } from '../core/records/field'
import { expenseModel, stateModel } from '../core/state_models'
import { getCurrentLanguage, getLocalizedString } from '../ui/localization'

type Element = object | null | undefined

interface DrawnChoice extends Pick<CustomField, 'key' | 'options'> {
  isCustomField?: boolean
  stateful?: boolean
}

/** Plain text, from the company's administrators. */
export const getFieldLabel = (label?: LocalizedMessage): string =>
  label?.[getCurrentLanguage()] || label?.[globalConfig.languages.default] || ''

export const isMissing = (value: unknown) => value == null || value === ''

/** Where a field's value lies: a company's own ones in `custom_fields`. */
const pathOf = (key: string, isCustomField: unknown) => (isCustomField ? `custom_fields.${key}` : key)

/** What the user has entered on the expense form; other forms have no state, and draw what is stored. */
const entered = (path: string, stateful: unknown): unknown =>
  stateful === false ? undefined : stateModel('expenseModel').getData(path)

/** As text; lists and records as JSON. What the user has entered goes first, also when it is nothing. */
export function getFieldValue(element: Element, key: string, isCustomField?: unknown, stateful?: unknown): string {
  const path = pathOf(key, isCustomField)
  const value = entered(path, stateful) ?? get(element, path)
  if (isObject(value)) return JSON.stringify(value)
  return value == null || value === false ? '' : String(value)
}

/** Whether what the user has chosen counts in a form: another category may not offer it. */
export function isChoiceOffered({ key, options = [], isCustomField, stateful }: DrawnChoice): boolean {
  const choice = entered(pathOf(key, isCustomField), stateful)
  return stateful !== false && (isMissing(choice) || options.some(({ value }) => String(value) === String(choice)))
}

/** An empty text was left by a field that leads this one; any other "no" shows what is stored. */
const chosen = (element: Element, key: string, stateful: unknown): unknown => {
  const path = pathOf(key, true)
  const value = entered(path, stateful)
  return value === '' ? value : value || get(element, path)
}

export const isFieldChecked = (element: Element, key: string, stateful?: unknown): boolean =>
  ['true', '1'].includes(String(chosen(element, key, stateful)))

const isNumber = (value: unknown) => !isMissing(value) && !Number.isNaN(Number(value))

/** Numbers count by their whole part. */
export function checkRadioItem(element: Element, key: string, option: unknown, stateful?: unknown): boolean {
  const value = chosen(element, key, stateful)
  if (isNumber(value) && isNumber(option)) return Math.trunc(Number(value)) === Math.trunc(Number(option))
  return value === option
}

/** How many items a field holds. */
export function idsCounter(key: string, element: Element, isCustomField?: unknown, stateful?: unknown): number {
  if (key === 'usual_route_id' && get(element, 'origin') && get(element, 'destination')) return 1
  if (key === 'report_ids' && Array.isArray(element)) return element.length
  const path = pathOf(key, isCustomField)
  const items = entered(path, stateful)
  const value = Array.isArray(items) ? items : get(element, path)
  return Array.isArray(value) ? value.length : Number(Boolean(value))
}

/** What to show for the value of a list to choose from, given as `getFieldValue` gives it. */
export function getExternalListLabel(text?: string): string {
  if (!text) return ''
  const value = parsed(text)
  if (Array.isArray(value) && value.length > 1) return getLocalizedString('multiple_selected_values')
  const item: unknown = Array.isArray(value) ? value[0] : value
  if (item === undefined) return ''
  return isObject(item) ? ((item as Partial<ExternalListItem>).label ?? JSON.stringify(item)) : String(item)
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/**
 * An amount: entered, stored or read from the receipt as far as the user may see it, else what the company sets. That of
 * a stored expense stays in any case: it goes back with the next save.
 */
export function getDefaultEntityFieldValue(
  key: string,
  stored: unknown,
  permissions?: FieldPermission[],
  byDefault?: unknown,
  stateful?: unknown,
): unknown {
  const isPermitted = fieldPermission(permissions, 'show') || fieldPermission(permissions, 'edit')
  const typed = entered(key, stateful)
  // What has been emptied is not filled from the receipt again.
  const read = typed === '' ? undefined : get(ocr.getData(), key)
  const known = isPermitted ? [typed, stored, read] : []
  const kept = expenseModel.hasData('current_expense_from_json') ? stored : undefined
  return [...known, kept, byDefault].find((value) => !isMissing(value)) ?? ''
}
