import { afterPaint } from '../../ui/after_paint'
import { growWhenNear } from '../../ui/growing_list'
import { list_items } from '../../ui/list_items'
import { currentPage } from '../../ui/page'
import { sectionsInSight } from '../../ui/sections_in_sight'
import { renderTemplate } from '../../ui/templates'
import type { ExpenseList } from './rows'

/** The days that the user sees at once, and those further down. */
export function inTwoParts(list: ExpenseList, enough?: number): [first: ExpenseList, rest: ExpenseList] {
  const days = Object.entries(list.tickets)
  const shown = sectionsInSight(
    days.map(([, ofDay]) => ofDay.length),
    enough,
  )
  const part = (from: number, to?: number) => ({ ...list, tickets: Object.fromEntries(days.slice(from, to)) })
  return [part(0, shown), part(shown)]
}

const letRowsSwipe = (days: Iterable<Element>) =>
  list_items.initSwipe([...days].flatMap((day) => [...day.querySelectorAll<HTMLElement>('.ticket-datos')]))

/**
 * Once the first days of a list can be seen, draws further ones as the user gets near them, until other days take their
 * place.
 */
export function drawWhenNear(list: HTMLElement, rest: ExpenseList): void {
  const newest = list.firstElementChild as HTMLElement | null
  let waiting = rest
  const hasMore = () => Object.keys(waiting.tickets).length > 0
  const grow = () => {
    if (!hasMore()) return false
    const drawn = list.childElementCount
    const [next, others] = inTwoParts(waiting)
    waiting = others
    list.insertAdjacentHTML('beforeend', renderTemplate('list_of_tickets', next))
    void letRowsSwipe([...list.children].slice(drawn))
    return hasMore()
  }
  afterPaint('GROWING_LIST_ERROR', () => {
    if (!newest?.isConnected) return
    void letRowsSwipe(list.children)
    growWhenNear(currentPage(), newest, grow)
  })
}
