import { globalConfig } from '../../core/config/global'
import { getActiveCompanyId } from '../../core/current_user'
import { features } from '../../core/features'
import { logError } from '../../core/logging'
import { modules } from '../../core/registry'
import { expenseListModel } from '../../core/state_models'
import { app_history } from '../../navigation/history'
import { ListPlace } from '../../ui/list_place'
import { currentPage } from '../../ui/page'
import { loadPartialTemplate } from '../../ui/templates'
import { drawWhenNear, inTwoParts } from './growing_days'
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

/** One month of the expenses that home shows. */
export const listOfMonth = (month: string, context: Context): ExpenseList => ({
  ...context,
  tickets: daysOfMonth(expenseListModel.getData(), month),
})

const FAILED = 'MySwiper.slideChange'

/** Where the user is in the month that home shows. */
export const place = new ListPlace()

/**
 * Who comes back finds the same list, also when the company has changed its filters meanwhile. The newest month makes way
 * for a newer one.
 */
export const noteMonth = (index: number, count: number, filters: unknown): void =>
  app_history.updateArguments('home', filters, index === count - 1 ? undefined : index)

/** Shows the month of a slide below the carousel from its newest day on, unless it is there already. */
export function showMonth(slide: HTMLElement, index: number, context: Context): void {
  const page = currentPage()
  const container = page.querySelector<HTMLElement>('#list_of_tickets')
  const month = slide.dataset.from?.slice(0, 7) ?? ''
  if (!container || container.dataset.month === month) return
  try {
    place.enter(month)
    const [first, rest] = inTwoParts(listOfMonth(month, context))
    // Before the rows are replaced: after that, scrolling would wait for the layout of the new ones.
    page.scrollTop = 0
    loadPartialTemplate('list_of_tickets', container, first)
    container.dataset.month = month
    noteMonth(index, slide.parentElement!.childElementCount, app_history.history[0]?.params[1])
    drawWhenNear(container, rest)
  } catch (error) {
    logError(error, FAILED)
  }
}
