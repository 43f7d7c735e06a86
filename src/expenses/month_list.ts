import { globalConfig } from '../core/config/global'
import { getActiveCompanyId } from '../core/current_user'
import { features } from '../core/features'
import { logError } from '../core/logging'
import { modules, notBuilt } from '../core/registry'
import { expenseListModel } from '../core/state_models'
import { list_items } from '../ui/list_items'
import { currentPage } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { afterPaint } from './after_paint'
import { daysOfMonth } from './months'
import type { ExpenseList } from './rows'

const { TICKET_ID, INVOICE_ID, KM_ID, ALLOWANCE_ID } = globalConfig.entities

type Context = Omit<ExpenseList, 'tickets'>

/** What the rows of every list of expenses are drawn with, beside the expenses. */
export async function listContext(): Promise<Context> {
  const [categories, entities, allowances] = await Promise.all([
    modules.categoryRepository.getCategoriesFromFile(),
    modules.entityController.getEntitiesByIds([TICKET_ID, INVOICE_ID, KM_ID, ALLOWANCE_ID]),
    notBuilt('allowanceRepository.getAllowancesFromFile', []),
  ])
  return {
    categories,
    allowances,
    entities: modules.entityController.getEntitiesPermissionsConfigForList(entities, categories),
    company_currency: modules.companyRepository.getCompanyCurrencyCode(getActiveCompanyId()),
    showMultiCurrency: features.hasFeature(features.FEATURE_MULTI_CURRENCY),
  }
}

/** As home was last drawn: a change of month reads nothing again. */
let context: Context = {}

export const useContext = (read: Context): void => {
  context = read
}

/** One month of the expenses that home shows; `index` is its place among the months. */
export const listOfMonth = (month: string, index: number): ExpenseList => ({
  ...context,
  tickets: daysOfMonth(expenseListModel.getData(), month),
  active_slide: index,
})

/** Shows the month of a slide below the carousel, unless it is there already. */
export function showMonth(slide: HTMLElement, index: number): void {
  const container = currentPage().querySelector<HTMLElement>('#list_of_tickets')
  const month = slide.dataset.from?.slice(0, 7) ?? ''
  if (!container || container.dataset.month === month) return
  try {
    loadPartialTemplate('list_of_tickets', container, listOfMonth(month, index))
    container.dataset.month = month
    afterPaint(() => makeRowsSwipeable(container))
  } catch (error) {
    logError(error, 'MySwiper.slideChange')
  }
}

export const makeRowsSwipeable = (container: HTMLElement) =>
  list_items.initSwipe(container.querySelectorAll<HTMLElement>('div.ticket-datos'))
