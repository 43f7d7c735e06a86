import { get, pick } from 'lodash-es'
import { readJSON } from '../core/read_json'
import type { CustomField } from '../core/records/field'
import { expenseModel, keepInState } from '../core/state_models'
import { renderTemplate } from '../ui/templates'
import type { ChosenItem } from './external_lists'
import { isFieldMandatory } from './permissions'
import type { Limits } from './relations'
import { getFieldLabel, getFieldValue } from './values'

/** What a list field lets its user choose or enter. Its hidden input tells it in `data-definition`. */
export interface ListDefinition
  extends Pick<
    CustomField,
    'key' | 'label' | 'multiple' | 'min' | 'max' | 'search' | 'custom' | 'dependency' | 'fields'
  > {
  isMandatory: boolean
  isLocked: boolean
  companyId?: number | null
  /** The items' values are shown, with this unit. */
  unit?: string
}

/** A field as its template gets it. */
interface DrawnField extends CustomField {
  data?: { _id?: string; company_id?: number | null }
  isCustomField?: boolean
  stateful?: boolean
  unit?: string
  isLocked?: boolean
  canEditExpenseByPermissionsAndReportStatus?: boolean
}

/**
 * What a list field holds. A text can't be saved in it: one that its record has stays, but a default that no list has
 * would only look chosen.
 */
function valueIn({ data, key, isCustomField, stateful }: DrawnField): string {
  const value = getFieldValue(data, key, isCustomField, stateful)
  if (readJSON(value) !== undefined) return value
  const stored = stateful === false ? data?._id && data : expenseModel.getData('current_expense_from_json')
  return get(stored, ['custom_fields', key]) === value ? value : ''
}

/** What the template "list_field" draws. Where several values are locked, they can still be looked at. */
export function listField(field: DrawnField) {
  const { data, multiple, fields } = field
  const isLocked = Boolean(field.isLocked) || field.canEditExpenseByPermissionsAndReportStatus === false
  const value = valueIn(field)
  const isEmpty = !value || value === '[]'
  const isLong = Boolean(multiple || fields)
  const definition: ListDefinition = {
    ...pick(field, 'key', 'label', 'multiple', 'min', 'max', 'search', 'custom', 'dependency', 'fields', 'unit'),
    isMandatory: isFieldMandatory(field),
    isLocked,
    companyId: data?.company_id,
  }
  const canBeOpened = !isLocked || (isLong && !isEmpty)
  const boxClass = canBeOpened ? '' : 'disabled-field'
  return { ...field, isLocked, value, definition, isEmpty, canBeOpened, boxClass, canBeEmptied: !isLocked && !isLong }
}

export const boxOf = (element: Element) => element.closest<HTMLElement>('.field')!

/** The input of the field that a tapped element belongs to. */
export const listInputOf = (element: Element): HTMLInputElement =>
  boxOf(element).querySelector<HTMLInputElement>('[data-definition]')!

/** By name: a form may have been drawn anew under what was opened above it. */
export const listInputIn = (form: HTMLElement, name: string): HTMLInputElement | null =>
  form.querySelector<HTMLInputElement>(`input[name="${CSS.escape(name)}"]`)

export const definitionOf = (input: HTMLInputElement): ListDefinition => JSON.parse(input.dataset.definition!)

/** What a list field holds. A default that no list has is a plain text, and no item. */
export function itemsIn<Item = ChosenItem>(input: HTMLInputElement): Item[] {
  try {
    const items: unknown = JSON.parse(input.value)
    return Array.isArray(items) ? items : []
  } catch {
    return []
  }
}

/**
 * Fills a list field, or empties it. Where one item can be chosen, the fields that depend on it hear of the change;
 * a list of several leads no other field.
 */
export function fillList(input: HTMLInputElement, items: object[]): void {
  // Who has only looked has changed nothing.
  if (!input.value && items.length === 0) return
  const definition = definitionOf(input)
  // An empty text, not an empty list: a field that a leading one has emptied mustn't fail its minimum when it is saved.
  const value = items.length === 0 && definition.min ? '' : items
  input.value = value && JSON.stringify(value)
  keepInState(input, value)
  const box = boxOf(input)
  const isEmpty = items.length === 0
  const content = renderTemplate('list_content', {
    ...definition,
    label: getFieldLabel(definition.label),
    isEmpty,
    value: input.value,
  })
  box.querySelector('.js-chosen')!.innerHTML = content
  box.querySelector('.field-choice')?.classList.toggle('field-empty', isEmpty)
  box.querySelector('.field-tool')?.classList.toggle('display-n', isEmpty)
  const isLeading = !definition.multiple && !definition.fields
  for (const type of isLeading ? ['input', 'change'] : ['input'])
    input.dispatchEvent(new Event(type, { bubbles: true }))
}

/** What the fields that lead a list field leave of it. */
const limits = new WeakMap<HTMLInputElement, Limits>()

export const limitList = (input: HTMLInputElement, left: Limits): unknown => limits.set(input, left)

export const limitsOf = (input: HTMLInputElement): Partial<Limits> => limits.get(input) ?? {}
