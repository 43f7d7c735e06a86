import './reconciliation.css'
import './movements.css'
import { groupBy, isEmpty } from 'lodash-es'
import type { Card } from '../core/records/card'
import type { Movement } from '../core/records/movement'
import { controller } from '../core/registry'
import { app_history } from '../navigation/history'
import { sideMenuController } from '../navigation/side_menu'
import { afterPaint } from '../ui/after_paint'
import { ListPlace } from '../ui/list_place'
import { currentPage } from '../ui/page'
import { sectionsInSight } from '../ui/sections_in_sight'
import { renderTemplate } from '../ui/templates'
import { getUserCards, selectCard, selectedCard } from './cards'
import { applyPermissions, canManuallyConciliate } from './grants'
import { currentFilter, keepFilter, type MovementFilter, paramsOf } from './movement_filter'
import { movements } from './requests'

export { showError as explain } from './grants'
export { fillPanel } from './movement_filter_panel'

interface Day {
  /** "YYYY-MM-DD" */
  day: string
  movements: Movement[]
}

/** What the list shows. */
interface Choice {
  card?: number
  filter: MovementFilter
}

interface MovementList extends Choice {
  /** Its user has looked at another list until now. */
  isAnother: boolean
  cardList: Card[]
  isFiltered: boolean
  canTick: boolean
  found: Movement[]
  /** Those that are drawn at once, and those further down. */
  days: Day[]
  rest: Day[]
}

/** The list on display. */
let shown: MovementList | undefined
export const place = new ListPlace()

/** One card's movements that pass the filter, the newest first. */
export async function load({ card: chosen, filter = currentFilter() }: Partial<Choice> = {}): Promise<MovementList> {
  const card = selectedCard(chosen)
  const found = await movements({
    with: 'card',
    paginate: false,
    sort: 'mov_date',
    order: 'desc',
    ...paramsOf(filter),
    ...(card !== undefined && { cards: card }),
  })
  applyPermissions()
  const choice = JSON.stringify([card, filter])
  const isAnother = shown !== undefined && !place.isIn(choice)
  place.enter(choice)
  const days = daysOf(found)
  const first = sectionsInSight(
    days.map(({ movements }) => movements.length),
    place.rows || undefined,
  )
  return {
    isAnother,
    cardList: getUserCards(),
    card,
    filter,
    isFiltered: !isEmpty(filter),
    canTick: canManuallyConciliate(),
    found,
    days: days.slice(0, first),
    rest: days.slice(first),
  }
}

function daysOf(found: Movement[]): Day[] {
  const days = Object.entries(groupBy(found, ({ mov_date }) => mov_date.slice(0, 10)))
  return days.map(([day, ofDay]) => ({ day, movements: ofDay }))
}

export function afterRender(list: MovementList): void {
  shown = list
  selectCard(list.card)
  keepFilter(list.filter)
  // Both are remembered: whoever comes back brings none.
  app_history.updateArguments('conciliationMovements')
  if (list.isAnother) currentPage().scrollTop = 0
  sideMenuController.highlightOption('conciliationMovements')
  const container = currentPage().querySelector('.js-movements')
  if (list.rest.length === 0) return
  afterPaint('CONCILIATING_MOVEMENTS_ERROR', () =>
    container?.insertAdjacentHTML('beforeend', renderTemplate('movements_by_day', { ...list, days: list.rest })),
  )
}

export function leave(): void {
  shown = undefined
}

/** A row says no more of its movement than the id. */
export const listedMovement = (id: string): Movement | undefined => shown?.found.find(({ _id }) => _id === id)

/** What is chosen counts once its list is there. */
export async function conciliationSelectCard(element: HTMLElement): Promise<void> {
  const selector = element as HTMLSelectElement
  const isThere = await controller.conciliationMovements(undefined, { card: Number(selector.value) })
  if (!isThere) selector.value = String(shown?.card)
}

export const removeConciliationFilters = (): Promise<boolean> =>
  controller.conciliationMovements(undefined, { filter: {} })
