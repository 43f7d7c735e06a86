import { globalConfig } from '../core/config/global'
import { getActiveCompanyId } from '../core/current_user'
import { features } from '../core/features'
import { logError } from '../core/logging'
import { modules } from '../core/registry'
import { expenseListModel } from '../core/state_models'
import { afterPaint } from '../ui/after_paint'
import { list_items } from '../ui/list_items'
import { currentPage } from '../ui/page'
import { sectionsInSight } from '../ui/sections_in_sight'
import { loadPartialTemplate, renderTemplate } from '../ui/templates'
import { daysOfMonth } from './months'
import type { ExpenseList } from './rows'

const { TICKET_ID, INVOICE_ID, KM_ID, ALLOWANCE_ID } = globalConfig.entities

/** What the rows of every list of expenses are drawn with, beside the expenses. */
type Context = Omit<ExpenseList, 'tickets'>

export async function listContext(): Promise<Context> {
  const [categories, entities, allowances] = await Promise.all([
    modules.categoryRepository.getCategoriesFromFile(),
    modules.entityController.getEntitiesByIds([TICKET_ID, INVOICE_ID, KM_ID, ALLOWANCE_ID]),
    modules.allowanceRepository.getAllowancesFromFile(),
  ])
  return {
    categories,
    allowances,
    entities: modules.entityController.getEntitiesPermissionsConfigForList(entities, categories),
    company_currency: modules.companyRepository.getCompanyCurrencyCode(getActiveCompanyId()),
    showMultiCurrency: features.hasFeature(features.FEATURE_MULTI_CURRENCY),
  }
}

/** One month of the expenses that home shows; `index` is its place among the months. */
export const listOfMonth = (month: string, index: number, context: Context): ExpenseList => ({
  ...context,
  tickets: daysOfMonth(expenseListModel.getData(), month),
  active_slide: index,
})

const FAILED = 'MySwiper.slideChange'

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

/** Adds the days further down once the first ones can be seen, and lets all rows be swiped. */
export function completeList(container: HTMLElement, rest: ExpenseList): void {
  const newest = container.firstElementChild
  afterPaint(FAILED, () => {
    // Another month was chosen meanwhile.
    if (!newest?.isConnected) return
    container.insertAdjacentHTML('beforeend', renderTemplate('list_of_tickets', rest))
    return list_items.initSwipe(container.querySelectorAll<HTMLElement>('div.ticket-datos'))
  })
}

/** Shows the month of a slide below the carousel from its newest day on, unless it is there already. */
export function showMonth(slide: HTMLElement, index: number, context: Context): void {
  const page = currentPage()
  const container = page.querySelector<HTMLElement>('#list_of_tickets')
  const month = slide.dataset.from?.slice(0, 7) ?? ''
  if (!container || container.dataset.month === month) return
  try {
    const [first, rest] = inTwoParts(listOfMonth(month, index, context))
    // Before the rows are new: after that, it would have to wait for their layout.
    page.scrollTop = 0
    loadPartialTemplate('list_of_tickets', container, first)
    container.dataset.month = month
    // A reload opens the same month.
    page.querySelector<HTMLElement>('[data-additional-params]')!.dataset.additionalParams = String(index)
    completeList(container, rest)
  } catch (error) {
    logError(error, FAILED)
  }
}
