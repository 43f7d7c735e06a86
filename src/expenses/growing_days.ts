import { afterPaint } from '../ui/after_paint'
import { growWhenNear } from '../ui/growing_list'
import { list_items } from '../ui/list_items'
import type { ListPlace } from '../ui/list_place'
import { currentPage } from '../ui/page'
import { renderTemplate } from '../ui/templates'
import { inTwoParts } from './month_list'
import type { ExpenseList } from './rows'

const letRowsSwipe = (days: Iterable<Element>) =>
  list_items.initSwipe([...days].flatMap((day) => [...day.querySelectorAll<HTMLElement>('.ticket-datos')]))

/** Once the first days of a list can be seen, draws further ones as the user gets near them; `place` knows how many. */
export function drawWhenNear(list: HTMLElement, rest: ExpenseList, place: ListPlace): void {
  let waiting = rest
  const hasMore = () => Object.keys(waiting.tickets).length > 0
  void letRowsSwipe(list.children)
  const grow = () => {
    if (!hasMore()) return false
    const drawn = list.childElementCount
    const [next, others] = inTwoParts(waiting)
    waiting = others
    list.insertAdjacentHTML('beforeend', renderTemplate('list_of_tickets', next))
    void letRowsSwipe([...list.children].slice(drawn))
    place.rows = list.querySelectorAll('.ticket-datos').length
    return hasMore()
  }
  afterPaint('GROWING_LIST_ERROR', () => growWhenNear(currentPage(), list, grow))
}
