import '../ui/selector/selector.css'
import { memoize } from 'lodash-es'
import { tick } from '../ui/check_mark'
import { ListInParts } from '../ui/list_in_parts'
import { getLocalizedString } from '../ui/localization'
import { renderTemplate } from '../ui/templates'
import { removeAccents } from '../ui/values/texts'
import { closeTopmostContainer, openAboveForm } from './panels'

interface ListItem {
  id: number | string | null
  label: string
  /** A line about it. */
  note?: string
}

/** A list of any length, from which a field is filled. */
interface ListQuestion<Item extends ListItem> {
  /** Of the field. */
  label: string
  items: Item[]
  /** They stay on offer, also when the list has lost them. */
  chosen: Item[]
  multiple?: boolean
  /** How many of several may be chosen; 0: any number. */
  min?: number
  max?: number
  hasSearch?: boolean
  /** Makes an item of what the user has typed, where the list isn't all there is. */
  itemOf?: (text: string) => Item
  /** Leads on to a field of the form, for what isn't in the list. */
  goWithout?: () => void
  /** The choice can be seen, not changed. */
  isLocked?: boolean
  choose(items: Item[]): void
}

interface OpenList {
  question: ListQuestion<ListItem>
  items: ListItem[]
  chosen: Set<ListItem>
  /** What the search has found. */
  found: ListItem[]
  rows: ListInParts
  fold: (label: string) => string
  place: HTMLElement
}

let list: OpenList

const isSame = (one: ListItem, other: ListItem) => one.id !== null && String(one.id) === String(other.id)

export function openList<Item extends ListItem>(question: ListQuestion<Item>): void {
  const chosen = question.chosen.map((item) => question.items.find((offered) => isSame(offered, item)) ?? item)
  const others = chosen.filter((item) => !question.items.includes(item)).reverse()
  const items = [...others, ...question.items]
  const hasSearch = Boolean(question.itemOf) || (question.hasSearch && items.length > 0)
  const canConfirm = question.multiple && !question.isLocked
  const { label, multiple, itemOf, goWithout } = question
  const mayAdd = Boolean(itemOf || goWithout)
  const place = openAboveForm('external_list_data', { label, multiple, hasSearch, canConfirm, mayAdd })
  const parts = place.querySelector<HTMLElement>('.js-list-parts')!
  const rows = new ListInParts(parts.parentElement!, parts, {
    size: 40,
    count: () => list.found.length,
    draw: drawRows,
  })
  list = { question, items, chosen: new Set(chosen), found: [], rows, fold: memoize(removeAccents), place }
  search('')
}

const searchBox = () => list.place.querySelector<HTMLInputElement>('.js-external-list-data-search')

function search(text: string): void {
  const { items, fold } = list
  const wanted = fold(text.trim())
  list.found = wanted ? items.filter(({ label, note = '' }) => fold(`${label} ${note}`).includes(wanted)) : items
  list.rows.restart()
  const parts = list.place.querySelector('.js-list-parts')!
  // A screen reader looks for options in a list box.
  parts.parentElement!.role = list.found.length > 0 ? 'listbox' : 'group'
  if (list.found.length > 0) return
  parts.innerHTML = renderTemplate('external_list_rows', { isSearch: items.length > 0 })
}

function drawRows(from: number, to: number): string {
  const { found, chosen, question } = list
  const rows = found.slice(from, to).map((item, index) => ({
    label: item.label,
    note: item.note,
    position: from + index + 1,
    isChosen: chosen.has(item),
  }))
  return renderTemplate('external_list_rows', { rows, count: found.length, isLocked: question.isLocked })
}

export const externalListDataSearch = (input: HTMLElement): void => search((input as HTMLInputElement).value)

/** One of several is ticked; a single one is chosen, or taken back, at once. */
export function externalListDataSelectedHandler(row: HTMLElement): void {
  const { found, chosen, question } = list
  const item = found[Number(row.ariaPosInSet) - 1]!
  const isChosen = !chosen.has(item)
  if (!question.multiple) {
    answer(isChosen ? [item] : [])
    return
  }
  if (isChosen) chosen.add(item)
  else chosen.delete(item)
  tick(row, isChosen)
  showProblem()
}

export function confirmList(): void {
  if (!showProblem()) answer([...list.chosen])
}

function answer(items: ListItem[]): void {
  closeTopmostContainer()
  list.question.choose(items)
}

/** Whether there are too few or too many, which the user may still put right. */
function showProblem(): boolean {
  const { chosen, question, place } = list
  const { min = 0, max = 0 } = question
  let problem = ''
  if (max && chosen.size > max) problem = getLocalizedString('lang-dynamic-field-max-validation') + max
  else if (chosen.size < min) problem = getLocalizedString('lang-dynamic-field-min-validation') + min
  place.querySelector('.field-error')!.textContent = problem
  return problem !== ''
}

/** Adds what stands in the search box, unless it is entered elsewhere. */
export function onAddCustomExternalListField(): void {
  const { goWithout } = list.question
  if (goWithout) {
    closeTopmostContainer()
    goWithout()
    return
  }
  const input = searchBox()!
  const text = input.value.trim()
  if (!text) {
    input.focus()
    return
  }
  const item = list.question.itemOf!(text)
  if (!list.question.multiple) {
    answer([item])
    return
  }
  list.items.unshift(item)
  list.chosen.add(item)
  input.value = ''
  search('')
  showProblem()
}

/** The arrow keys go from the search box into the list, and through it. */
export function listKeyHandler(selector: HTMLElement, event: Event): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[(event as KeyboardEvent).key]
  if (!step) return
  event.preventDefault()
  const stops = [searchBox(), ...selector.querySelectorAll<HTMLElement>('.selector-option')]
  stops[stops.indexOf(event.target as HTMLElement) + step]?.focus()
}
