import { globalConfig } from '../core/config/global'
import { type Filter, filterBy } from '../core/files/lists'
import { readList } from '../core/files/read_list'
import { late } from '../core/late'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import { controller } from '../core/registry'
import { showDialog } from '../navigation/feedback'
import { isPageInPageShowing, pageInPage } from '../navigation/panels'
import { list_items } from '../ui/list_items'
import { getLocalizedString } from '../ui/localization'
import { currentPage } from '../ui/page'
import { renderTemplate } from '../ui/templates'
import { listedExpenses } from './listed_expenses'
import { inTwoParts, listContext } from './month_list'
import { daysOf } from './months'
import type { ExpenseList } from './rows'
import { getExpensesWithReport } from './with_report'

const { types } = globalConfig.tickets
const forms = ['detail', 'kilometres', 'allowanceExpenseDetail']

const filterPanel = late(() => import('./filter_panel'))
export const fillPanel = filterPanel.fillFilterPanel

interface Results {
  filters: Filter[]
  /** The days that are drawn at once, and those further down. */
  list?: ExpenseList
  rest?: ExpenseList
}

/** Where the user is in the results: how many rows are drawn, and which one was touched last, at which height. */
let place: { filters?: Filter[]; rows: number; id?: string; top: number } = { rows: 0, top: 0 }

const NOTHING_FOUND = 'no_tickets'

/** The expenses on the phone that pass all filters. Who comes back finds as many as they have scrolled through. */
export async function load(filters: Filter[]): Promise<Results> {
  const [expenses, reports, context] = await Promise.all([listedExpenses(), readList<Report>('reports'), listContext()])
  const found = findExpenses(expenses, filters)
  const isKnown = place.filters === filters
  const isReload = isKnown && globalConfig.templates.current === 'search'
  if (found.length === 0) {
    // The last one has just been deleted from the list.
    if (isReload) return { filters }
    throw NOTHING_FOUND
  }
  if (!isReload && isPageInPageShowing()) void pageInPage('hide')
  if (!isKnown) place = { filters, rows: 0, top: 0 }
  const tickets = daysOf(getExpensesWithReport(found, reports))
  const [list, rest] = inTwoParts({ ...context, tickets, hasYears: true }, place.rows || undefined)
  return { filters, list, rest }
}

function findExpenses(expenses: Expense[], filters: Filter[]): Expense[] {
  const found = filterBy(expenses, filters)
  // Mileage carries category 0 without belonging to it.
  const hasCategory = filters.some(({ name }) => name === 'category')
  return hasCategory ? found.filter(({ type_id }) => type_id !== types.km) : found
}

export function explain(failure: unknown): boolean {
  if (failure !== NOTHING_FOUND) return false
  // The expense that was just deleted on its form was the last one.
  if (forms.includes(globalConfig.templates.current ?? '')) void controller.home('slide:left')
  else tellNothingFound()
  return true
}

const tellNothingFound = () => showDialog(getLocalizedString('lang-no-results-found'))

/** Brings the row that was opened back to where it was, with the focus. */
export function beforeShown(page: HTMLElement): void {
  const row = page.querySelector<HTMLElement>(`.ticket-datos[data-id="${CSS.escape(place.id ?? '')}"]`)
  if (!row) return
  // Days out of sight are only as high as they are guessed to be, until they have been laid out once.
  layOutDays(page, 'visible')
  page.scrollTop += row.getBoundingClientRect().top - place.top
  row.focus({ preventScroll: true })
}

function layOutDays(page: HTMLElement, contentVisibility: '' | 'visible'): void {
  for (const day of page.querySelectorAll<HTMLElement>('.expense-day')) day.style.contentVisibility = contentVisibility
}

export function afterRender({ list, rest }: Results): void {
  const results = currentPage().querySelector<HTMLElement>('.js-results')
  if (!list || !rest || !results) {
    tellNothingFound()
    return
  }
  layOutDays(results, '')
  for (const event of ['pointerdown', 'keydown']) results.addEventListener(event, notePlace)
  void letRowsSwipe(results.children)
  drawWhenNear(results, rest)
}

function notePlace({ target }: Event): void {
  const row = (target as Element).closest<HTMLElement>('.ticket-datos')
  if (row) Object.assign(place, { id: row.dataset.id, top: row.getBoundingClientRect().top })
}

const letRowsSwipe = (days: Iterable<Element>) =>
  list_items.initSwipe([...days].flatMap((day) => [...day.querySelectorAll<HTMLElement>('.ticket-datos')]))

/** Draws further days as the user gets near them: thousands at once would keep an old phone busy. */
function drawWhenNear(results: HTMLElement, rest: ExpenseList): void {
  const page = currentPage()
  let waiting = rest
  const draw = () => {
    if (!results.isConnected || Object.keys(waiting.tickets).length === 0) {
      page.removeEventListener('scroll', draw)
      return
    }
    if (page.scrollTop + 3 * page.clientHeight < page.scrollHeight) return
    const drawn = results.childElementCount
    const [next, others] = inTwoParts(waiting)
    waiting = others
    results.insertAdjacentHTML('beforeend', renderTemplate('list_of_tickets', next))
    void letRowsSwipe([...results.children].slice(drawn))
    place.rows = results.querySelectorAll('.ticket-datos').length
    draw()
  }
  page.addEventListener('scroll', draw)
  draw()
}
