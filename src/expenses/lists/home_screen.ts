import { globalConfig } from '../../core/config/global'
import { file_manager } from '../../core/files/file_manager'
import { readSharedList } from '../../core/files/read_list'
import { late, lateFile } from '../../core/late'
import { logError } from '../../core/logging'
import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'
import { settingsRepository } from '../../core/settings'
import { expenseListModel } from '../../core/state_models'
import { keyValues } from '../../core/storage'
import { app_history } from '../../navigation/history'
import { handleOpenURL } from '../../navigation/links'
import { feedbackModal } from '../../navigation/modals'
import { afterPaint } from '../../ui/after_paint'
import { my_swiper } from '../../ui/my_swiper'
import { currentPage } from '../../ui/page'
import { renderTemplate } from '../../ui/templates'
import { mayCreateExpenses } from '../rights'
import { type Filter, filterBy, withReports } from './filters'
import { drawWhenNear, inTwoParts } from './growing_days'
import { listContext, listOfMonth, noteMonth, place, showMonth } from './month_list'
import { monthsOf } from './months'
import type { ExpenseList } from './rows'
import { drawSideMenu } from './side_menu'
import './expenses.css'
import './home_helpers'
import '../../vistas/action_bar/add.hbs'
import '../../vistas/home.hbs'
import '../../vistas/partials/filters_in_force.hbs'
import '../../vistas/partials/home_title.hbs'
import '../../vistas/partials/missing_data.hbs'

export { place }

const loadWelcome = lateFile(() => import('../../vistas/partials/welcome_msg.hbs'))
const filterPanel = late(() => import('./filter_panel'))
export const fillPanel = filterPanel.fillFilterPanel

/** What the screen is drawn with. */
interface HomeData {
  title: string
  mayCreate: boolean
  /** Beyond what the company leaves out for everybody. */
  isFiltered?: boolean
  /** The server has more. */
  isPartial?: boolean
  months: string[]
  /** The place of the month that opens. */
  opened: number
  month?: string
  /** The kind of expenses that the filters leave. */
  type_id?: number
  /** The month's days that the user sees at once, and those further down. */
  list?: ExpenseList
  rest?: ExpenseList
  filters: Filter[]
  failed?: boolean
}

const common = () => ({ title: renderTemplate('home_title', {}), mayCreate: mayCreateExpenses() })

/** The user's expenses month by month; the newest opens, unless a slide is named. */
export async function load(filters?: Filter[], activeSlide?: number | string): Promise<HomeData> {
  const ofCompany = settingsRepository.getSettings<Filter[]>('expense_filters') || []
  const inForce = filters?.length ? filters : ofCompany
  try {
    const expenses = readSharedList<Expense>('tickets')
    const [stored, reports, isComplete, context] = await Promise.all([
      expenses,
      readSharedList<Report>('reports'),
      // What is lost is missed when it is read.
      expenses.then(file_manager.isAccountOnPhone),
      listContext(),
    ])
    if (stored.length === 0 && !isComplete) throw new Error('The phone lacks its expenses')
    const kept = filterBy(stored, withReports(inForce, reports))
    const months = monthsOf(kept)
    const opened = slideToOpen(activeSlide, months.length)
    const month = months[opened]
    const type_id: number | undefined = inForce.find(({ name }) => name === 'type')?.value?.[0]
    expenseListModel.setData(kept)
    place.enter(month)
    const [list, rest] =
      month === undefined ? [] : inTwoParts(listOfMonth(month, { ...context, reports }), place.rows || undefined)
    const isFiltered = inForce.length > ofCompany.length
    return {
      ...common(),
      isFiltered,
      isPartial: !isComplete,
      months,
      opened,
      month,
      type_id,
      list,
      rest,
      filters: inForce,
    }
  } catch (error) {
    afterPaint('HOME_ERROR', () => app_history.executePendingNotificationAction())
    throw error
  }
}

export const failure = (): HomeData => ({
  ...common(),
  months: [],
  opened: -1,
  filters: [],
  failed: true,
})

/** Its button adds an expense. */
export const hasActionBar = ({ mayCreate }: HomeData): boolean => mayCreate

function slideToOpen(wanted: number | string | undefined, count: number): number {
  const slide = Number.parseInt(String(wanted), 10)
  return slide >= 0 && slide < count ? slide : count - 1
}

/**
 * The month that opens is drawn with the screen; whatever else it needs comes once the rows can be seen. Ends the app's
 * start: links and messages that arrived meanwhile open now.
 */
export function afterRender({ months, opened, rest, type_id, filters, failed }: HomeData): void {
  const carousel = currentPage().querySelector<HTMLElement>('.carousel-ads')
  const rows = currentPage().querySelector<HTMLElement>('#list_of_tickets')
  if (carousel && rows && rest) {
    drawWhenNear(rows, rest)
    // A change of month reads nothing again: all lists share what the first one was drawn with.
    const showContent = (slide: HTMLElement, index: number) => showMonth(slide, index, rest)
    afterPaint('MySwiper.initialize', () =>
      my_swiper.initialize(carousel, { spaceBetween: 15, initialSlide: opened, showContent }),
    )
  }
  afterPaint('HOME_DEFERRED_SYNC_ERROR', () => drawSideMenu(type_id))
  globalConfig.is_ondeviceready_executing = false
  if (failed) return
  noteMonth(opened, months.length, filters)
  void welcomeAfterUpdate()
  openParkedLink()
  app_history.executePendingNotificationAction()
}

async function welcomeAfterUpdate(): Promise<void> {
  if (keyValues.getItem('show_update_msg') === 'false') return
  try {
    await loadWelcome()
    await feedbackModal('show', 'welcome_msg', 'center', {})
    keyValues.setItem('show_update_msg', 'false')
  } catch (error) {
    logError(error, 'HOME_ERROR_5')
  }
}

function openParkedLink(): void {
  if (globalConfig.url_to_handle) handleOpenURL(globalConfig.url_to_handle)
}
