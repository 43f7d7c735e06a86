import '../ui/selector/selector.css'
import { memoize, sum } from 'lodash-es'
import { tick } from '../ui/check_mark'
import { getLocalizedString } from '../ui/localization'
import { renderTemplate } from '../ui/templates'
import { removeAccents } from '../ui/values/texts'
import { closeTopmostContainer, openAboveForm } from './panels'

export interface ListItem {
  id: number | string | null
  label: string
  /** A line about it. */
  note?: string
}

/** A list of any length, from which a field is filled. */
export interface ListQuestion<Item extends ListItem> {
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
  /** The heights of the parts that were scrolled away. */
  above: number[]
  fold: (label: string) => string
  place: HTMLElement
}

/** Only a few parts of a list lie in the page, those in sight and beside them: one of thousands moves like a short one. */
const partSize = 40
const partsKept = 4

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
  list = { question, items, chosen: new Set(chosen), found: [], above: [], fold: memoize(removeAccents), place }
  const area = partsDrawn().parentElement!
  // Parts that come and go are as high as what stands in for them: the browser has nothing to make up for.
  area.style.overflowAnchor = 'none'
  area.addEventListener('scroll', () => drawAround(area))
  search('')
}

const partsDrawn = () => list.place.querySelector<HTMLElement>('.js-list-parts')!
const searchBox = () => list.place.querySelector<HTMLInputElement>('.js-external-list-data-search')

function search(text: string): void {
  const { items, fold } = list
  const wanted = fold(text.trim())
  list.found = wanted ? items.filter(({ label, note = '' }) => fold(`${label} ${note}`).includes(wanted)) : items
  const parts = partsDrawn()
  parts.replaceChildren()
  setAbove([])
  parts.parentElement!.scrollTop = 0
  if (list.found.length > 0) drawPart(0, 'beforeend')
  else parts.innerHTML = renderTemplate('external_list_rows', { isSearch: items.length > 0 })
}

function drawPart(part: number, where: InsertPosition): void {
  const { found, chosen, question } = list
  const start = part * partSize
  const rows = found.slice(start, start + partSize).map((item, index) => ({
    label: item.label,
    note: item.note,
    position: start + index + 1,
    isChosen: chosen.has(item),
  }))
  const data = { rows, count: found.length, isLocked: question.isLocked }
  partsDrawn().insertAdjacentHTML(where, renderTemplate('external_list_rows', data))
}

/** What has gone leaves its height behind, so that nothing in sight moves. */
function setAbove(above: number[]): void {
  list.above = above
  partsDrawn().style.paddingTop = `${sum(above)}px`
}

function drawAround({ scrollTop, clientHeight }: HTMLElement): void {
  const parts = partsDrawn()
  const next = () => list.above.length + parts.childElementCount
  while (next() * partSize < list.found.length && scrollTop + 3 * clientHeight > parts.offsetHeight) {
    drawPart(next(), 'beforeend')
    if (parts.childElementCount <= partsKept) continue
    const first = parts.firstElementChild as HTMLElement
    setAbove([...list.above, first.offsetHeight])
    first.remove()
  }
  while (list.above.length > 0 && scrollTop < sum(list.above) + clientHeight) {
    drawPart(list.above.length - 1, 'afterbegin')
    setAbove(list.above.slice(0, -1))
    if (parts.childElementCount > partsKept) parts.lastElementChild?.remove()
  }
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
