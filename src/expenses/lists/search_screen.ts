import { globalConfig } from '../../core/config/global'
import { readSharedList } from '../../core/files/read_list'
import { late } from '../../core/late'
import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'
import { controller } from '../../core/registry'
import { showDialog } from '../../navigation/feedback'
import { isPageInPageShowing, pageInPage } from '../../navigation/panels'
import { ListPlace } from '../../ui/list_place'
import { getLocalizedString } from '../../ui/localization'
import { currentPage } from '../../ui/page'
import { isOnExpenseForm } from '../form_inputs'
import { type Filter, filterBy } from './filters'
import { drawWhenNear, inTwoParts } from './growing_days'
import { listContext } from './month_list'
import { daysOf } from './months'
import type { ExpenseList } from './rows'

const filterPanel = late(() => import('./filter_panel'))
export const fillPanel = filterPanel.fillFilterPanel

interface Results {
  filters: Filter[]
  /** The days that are drawn at once, and those further down. */
  list?: ExpenseList
  rest?: ExpenseList
}

export const place = new ListPlace()

class NothingFound extends Error {
  override name = 'NothingFound'
}

/** The expenses on the phone that pass all filters. Who comes back finds as many as they have scrolled through. */
export async function load(filters: Filter[]): Promise<Results> {
  const [expenses, reports, context] = await Promise.all([
    readSharedList<Expense>('tickets'),
    readSharedList<Report>('reports'),
    listContext(),
  ])
  const found = filterBy(expenses, filters)
  const isReload = place.isIn(filters) && globalConfig.templates.current === 'search'
  if (found.length === 0) {
    // The last one has just been deleted from the list.
    if (isReload) return { filters }
    throw new NothingFound('no_tickets')
  }
  if (!isReload && isPageInPageShowing()) void pageInPage('hide')
  place.enter(filters)
  const tickets = daysOf(found)
  const [list, rest] = inTwoParts({ ...context, reports, tickets, hasYears: true }, place.rows || undefined)
  return { filters, list, rest }
}

export function explain(failure: unknown): boolean {
  if (!(failure instanceof NothingFound)) return false
  // The expense that was just deleted on its form was the last one.
  if (isOnExpenseForm()) void controller.home('slide:left')
  else void showDialog(getLocalizedString('lang-no-results-found'))
  return true
}

export function afterRender({ list, rest }: Results): void {
  const results = currentPage().querySelector<HTMLElement>('.js-results')
  // The page says by itself that nothing is left: a dialog would take the place of what the deletion has to say.
  if (!list || !rest || !results) return
  drawWhenNear(results, rest)
}
