import { sortBy } from 'lodash-es'
import { logError } from '../core/logging'
import { coverWhile } from '../navigation/cover'
import { adviseSynchronization } from '../navigation/feedback'
import { openList } from '../navigation/list_selector'
import { placeOf, type Tap } from '../navigation/routes'
import { shortAmount } from '../ui/values/amounts'
import { type ChosenItem, itemsOffered, toChosen } from './external_lists'
import { definitionOf, fillList, itemsIn, limitsOf, listInputIn, listInputOf } from './list_field'
import type { Limits } from './relations'
import { getFieldLabel } from './values'

/** Offers the items of a company's list for the field that was tapped. */
export async function selectExternalListData({ element }: Tap): Promise<void> {
  const input = listInputOf(element)
  const { key, companyId, isLocked, custom, multiple, dependency, unit } = definitionOf(input)
  const limits = { dependency, ...limitsOf(input) }
  const offered = itemsOffered(key, companyId)
  coverWhile(offered.catch(() => undefined))
  try {
    const items = (await offered).map(toChosen)
    // Routes, which show how long they are, lie by their names.
    const routes =
      unit && sortBy(items, 'label').map((item) => ({ ...item, note: `${shortAmount(item.value)} ${unit}` }))
    const mayType = custom && !isLocked && limits.dependency !== 'strict'
    offerItems(element, allowed(routes || items, limits), mayType ? typedItem(multiple) : undefined)
  } catch (error) {
    logError(error, 'controller.selectExternalListData')
    adviseSynchronization()
  }
}

/** Opens a list for the field that was tapped, and fills it with what is chosen there. */
export function offerItems(element: HTMLElement, items: ChosenItem[], itemOf?: (text: string) => ChosenItem): void {
  // The user may have left the form meanwhile.
  if (!element.isConnected) return
  const input = listInputOf(element)
  const { label, isLocked, multiple, min, max, search } = definitionOf(input)
  const form = placeOf(element)
  openList<ChosenItem>({
    label: getFieldLabel(label),
    items,
    chosen: itemsIn(input),
    multiple,
    min,
    max,
    hasSearch: search,
    isLocked,
    itemOf,
    choose(chosen) {
      const field = listInputIn(form, input.name)
      if (field) fillList(field, chosen.map(toChosen))
    },
  })
}

/** What the fields that lead this one leave of its items. */
function allowed(items: ChosenItem[], { values }: Partial<Limits>): ChosenItem[] {
  const known = values && new Set(values)
  return known ? items.filter(({ value }) => known.has(String(value))) : items
}

const typedItem =
  (multiple = false) =>
  (text: string): ChosenItem => ({ id: multiple ? `custom-${Date.now()}` : null, label: text, value: text })

export const removeExternalListSelectedData = (button: HTMLElement): void => fillList(listInputOf(button), [])
