import { get } from 'lodash-es'
import { features } from '../core/features'
import { keepInState } from '../core/state_models'
import { tick } from '../ui/check_mark'
import { dayjs } from '../ui/dates'
import type { ChosenItem } from './external_lists'
import { readRelationships } from './field_relationships'
import { boxOf, definitionOf, fillList, itemsIn, limitList } from './list_field'
import {
  type Follower,
  type FormConfiguration,
  followersOf,
  isOpenedBy,
  type Lead,
  type Limits,
  limitsOn,
} from './relations'
import { isMissing } from './values'

type Input = HTMLInputElement | HTMLSelectElement

const fieldIn = (form: HTMLElement, key: string): Input | null =>
  form.querySelector<Input>(`[data-relationship-key="${CSS.escape(key)}"]`)

/**
 * Lets the fields of a form that has just been drawn follow those that lead them. What a stored record holds stays until
 * the user changes a leading field, whatever the company allows by now; a field that is kept closed takes nothing else.
 */
export async function loadEventsToCustomFieldInputs(
  form: HTMLElement,
  configuration: FormConfiguration,
  stored?: object,
): Promise<void> {
  form.onchange = null
  const drawn = form.querySelector('.js-dynamic-fields-container')
  const relationships = features.hasFeature(features.FEATURE_CUSTOM_FIELD_RELATIONSHIPS) && (await readRelationships())
  // It may have been drawn anew meanwhile.
  if (!relationships || !drawn?.isConnected) return
  const followers = followersOf(configuration, relationships)
  for (const follower of followers) adjust(form, follower, stored)
  let isAtWork = false
  form.onchange = ({ target }) => {
    const key = (target as HTMLElement).dataset.relationshipKey
    if (!key || isAtWork) return
    // The fields that `carryOn` adjusts send change events too.
    isAtWork = true
    try {
      carryOn(form, followers, key)
    } finally {
      isAtWork = false
    }
  }
}

/** Each field follows once, behind those that lead it, and only where one of them has changed. */
function carryOn(form: HTMLElement, followers: Follower[], key: string): void {
  const changed = new Set([key])
  for (const follower of followers) {
    const isLed = follower.key !== key && follower.leads.some(({ master }) => changed.has(master))
    if (isLed && adjust(form, follower)) changed.add(follower.key)
  }
}

/** Tells whether the field holds something else now. */
function adjust(form: HTMLElement, follower: Follower, stored?: object): boolean {
  const input = fieldIn(form, follower.key)
  if (!input) return false
  const before = input.value
  const valuesOf = (lead: Lead) => valuesIn(fieldIn(form, lead.master), lead.formatDate)
  if (!isOpenedBy(follower, valuesOf)) {
    if (isMissing(get(stored, input.name))) emptyField(input)
    closeField(input, true)
    input.classList.remove('mandatory')
    return input.value !== before
  }
  const limits = limitsOn(follower, valuesOf)
  const isList = isChosenFromList(input)
  closeField(input, isList && limits.dependency === 'strict' && limits.values?.length === 0)
  if (input instanceof HTMLSelectElement) narrowSelect(input, limits, !stored)
  else if (isList) narrowList(input, limits, !stored)
  return input.value !== before
}

/** Lines that the user writes have no values to leave out, and neither has a text. */
const isChosenFromList = (input: Input): input is HTMLInputElement =>
  input instanceof HTMLInputElement && Boolean(input.dataset.definition) && !definitionOf(input).fields

/** What a leading field holds; nothing when the form has no such field. */
function valuesIn(input: Input | null, formatDate?: string): string[] | undefined {
  if (!input) return undefined
  if (input.dataset.definition) return itemsIn(input as HTMLInputElement).map(({ value }) => String(value))
  if (!input.value) return []
  // Once its user has left it, a 3 reads "3.00".
  if (input.type === 'number') return [String(Number(input.value))]
  return [formatDate ? dayjs(input.value).format(formatDate) : input.value]
}

/** Typed by the user, and not an item of the list. */
const isTyped = ({ id }: ChosenItem) => id == null || String(id).startsWith('custom-')

function narrowList(input: HTMLInputElement, limits: Limits, mayEmpty: boolean): void {
  limitList(input, limits)
  const { values, dependency } = limits
  if (!mayEmpty || !values) return
  const items = itemsIn(input)
  const kept = items.filter((item) => values.includes(String(item.value)) || (isTyped(item) && dependency !== 'strict'))
  if (kept.length < items.length) fillList(input, kept)
}

/** The options that the company has configured. */
const configured = new WeakMap<HTMLSelectElement, HTMLOptionElement[]>()

/** Narrowed, it shows the values themselves. Without any it hides. */
function narrowSelect(select: HTMLSelectElement, { values }: Limits, mayEmpty: boolean): void {
  const all = configured.get(select) ?? [...select.options]
  configured.set(select, all)
  const { value: current } = select
  const isStored = (option: HTMLOptionElement) => !mayEmpty && option.defaultSelected
  const left = all.filter((option) => !values || values.includes(option.value) || isStored(option))
  select.replaceChildren(...(values ? left.map(({ value }) => new Option(value, value)) : left))
  select.value = current
  if (select.selectedIndex < 0 && left.length > 0) select.selectedIndex = 0
  if (select.value !== current) keepInState(select, select.value)
  boxOf(select).hidden = left.length === 0
}

function emptyField(input: Input): void {
  if (input.dataset.definition) {
    fillList(input as HTMLInputElement, [])
    return
  }
  const box = boxOf(input)
  for (const choice of box.querySelectorAll('[aria-checked]')) tick(choice, false)
  // Also what a calendar shows beside its input.
  for (const shown of box.querySelectorAll<Input>('input, textarea, select')) shown.value = ''
  if (input.classList.contains('js-custom-checkbox-value')) input.value = 'false'
  keepInState(input, input.value)
}

/** What was closed here, and nothing else, opens again. */
const closed = new WeakMap<Element, { controls: (Input | HTMLButtonElement)[]; isMandatory: boolean }>()
const enabled = ':is(input:not([type="hidden"]), textarea, select, button):enabled'

function closeField(input: Input, isClosed: boolean): void {
  const box = boxOf(input)
  const before = closed.get(box)
  if (isClosed === Boolean(before)) return
  const controls = before?.controls ?? [...box.querySelectorAll<Input | HTMLButtonElement>(enabled)]
  for (const control of controls) control.disabled = isClosed
  if (controls.length > 0) box.classList.toggle('disabled-field', isClosed)
  if (before) {
    input.classList.toggle('mandatory', before.isMandatory)
    closed.delete(box)
  } else closed.set(box, { controls, isMandatory: input.classList.contains('mandatory') })
}
