import { groupBy } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import { type Filter, file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import type { Expense } from '../core/records/expense'
import type { Notification } from '../core/records/notification'
import type { Report } from '../core/records/report'
import { notBuilt } from '../core/registry'
import { sessionAtWork } from '../core/session_at_work'
import { settingsRepository } from '../core/settings'
import { expenseListModel } from '../core/state_models'
import { keyValues } from '../core/storage'
import { setStatusBar, statusBar } from '../lifecycle/phone_bars'
import { app_history } from '../navigation/history'
import { handleOpenURL } from '../navigation/links'
import { feedbackModal, showGenericErrorModal } from '../navigation/modals'
import { beforeLoadTemplate } from '../navigation/screen_loader'
import { renderSideMenu } from '../navigation/side_menu'
import { my_swiper } from '../ui/my_swiper'
import { currentPage, loader, showActionBar, showHeader } from '../ui/page'
import { renderTemplate } from '../ui/templates'
import { afterPaint } from './after_paint'
import { expenseRepository } from './expense_repository'
import { keepFilters } from './filter_panel'
import { applyFilters } from './filters'
import { completeMonth, inTwoParts, listContext, listOfMonth, showMonth } from './month_list'
import { monthsOf } from './months'
import type { ExpenseList } from './rows'

/** What the screen is drawn with. */
interface HomeData {
  title: string
  months: string[]
  /** The place of the month that opens. */
  opened: number
  month?: string
  /** The kind of expenses that the filters leave. */
  type_id?: number
  /** The month's days that the user sees at once, and those further down. */
  list?: ExpenseList
  rest?: ExpenseList
  failed?: boolean
}

let loads = 0

/**
 * Shows the user's expenses month by month; the newest opens, unless a slide is named. Ends the app's start: links
 * and messages that arrived meanwhile open now.
 */
export async function home(animation?: string, filters?: Filter[], activeSlide?: number | string): Promise<void> {
  loads += 1
  const load = loads
  const session = sessionAtWork()
  const hasEnded = () => sessionAtWork() !== session
  // How far it came, for the log.
  let step = 0
  try {
    loader('show')
    setStatusBar('home')
    const inForce = filters?.length ? filters : settingsRepository.getSettings<Filter[]>('expense_filters', [])
    app_history.resetHistory('home', [animation, inForce], true)
    step = 2
    const unread: Notification[] = notBuilt('pushNotificationsRepository.getUnreadNotifications', [])
    const [stored, reports, context] = await Promise.all([
      file_manager.readJSONFromFile<Expense[] | null>('tickets'),
      readList<Report>('reports'),
      listContext(),
    ])
    // Home was asked for again meanwhile, or whoever asked has gone.
    if (load !== loads || hasEnded()) return
    step = 3
    // The browser build keeps none.
    const expenses = stored ?? []
    const kept = expenseRepository.getExpensesWithReport(applyFilters(expenses, inForce, reports), reports)
    expenseListModel.setData(kept)
    step = 4
    const months = monthsOf(kept)
    const opened = slideToOpen(activeSlide, months.length)
    const month = months[opened]
    const type_id: number | undefined = inForce.find(({ name }) => name === 'type')?.value?.[0]
    const [list, rest] = month === undefined ? [] : inTwoParts(listOfMonth(month, opened, context))
    await show(animation, { title: title(), months, opened, month, type_id, list, rest })
    if (hasEnded()) return
    step = 5
    keepFilters(inForce)
    afterPaint('HOME_DEFERRED_SYNC_ERROR', () => drawSideMenu(expenses, unread, type_id))
    void welcomeAfterUpdate()
    openParkedLink()
  } catch (error) {
    logError(error, `HOME_ERROR_${step}`)
    if (load !== loads || hasEnded()) return
    await showFailure()
  }
  app_history.executePendingNotificationAction()
}

const title = () => renderTemplate('home_title', {})
const show = (animation: string | undefined, data: HomeData) => beforeLoadTemplate('home', animation, data)

/** The screen that the user comes from stays. At the start there is none: an empty page would help nobody. */
async function showFailure(): Promise<void> {
  loader('hide')
  if (globalConfig.templates.current) {
    showGenericErrorModal('lang-default-error')
    return
  }
  await show(undefined, { title: title(), months: [], opened: -1, failed: true })
  drawSideMenu()
}

function slideToOpen(wanted: number | string | undefined, count: number): number {
  const slide = Number.parseInt(String(wanted), 10)
  return slide >= 0 && slide < count ? slide : count - 1
}

/** The month that opens is drawn with the screen; whatever else it needs comes once the rows can be seen. */
export async function afterHomeRender({ opened, rest }: HomeData): Promise<void> {
  loader('hide')
  statusBar('show')
  const months = currentPage().querySelector<HTMLElement>('.carousel-ads')
  const rows = currentPage().querySelector<HTMLElement>('#list_of_tickets')
  if (months && rows && rest) {
    completeMonth(rows, rest)
    // A change of month reads nothing again: all lists share what the first one was drawn with.
    const showContent = (slide: HTMLElement, index: number) => showMonth(slide, index, rest)
    afterPaint('MySwiper.initialize', () =>
      my_swiper.initialize(months, { spaceBetween: 15, initialSlide: opened, showContent }),
    )
  }
  await Promise.all([showHeader(), showActionBar('home')])
}

function drawSideMenu(expenses: Expense[] = [], unread: Notification[] = [], type_id = -1): void {
  renderSideMenu({
    unreadPushNotifications: unread.length,
    unreadPushNotificationsBadgeColor:
      unread.length > 0 ? notBuilt('pushNotificationsController.getBadgeColor', 'bg-c-2') : 'bg-color-w-0100',
    type_id,
    expensesByType: groupBy(expenses, 'type_id'),
  })
  notBuilt('companyController.loadHelpMenu', undefined)
}

async function welcomeAfterUpdate(): Promise<void> {
  if (keyValues.getItem('show_update_msg') === 'false') return
  try {
    await feedbackModal('show', 'welcome_msg', 'center', {})
    keyValues.setItem('show_update_msg', 'false')
  } catch (error) {
    logError(error, 'HOME_ERROR_5')
  }
}

function openParkedLink(): void {
  globalConfig.is_ondeviceready_executing = false
  if (globalConfig.url_to_handle) handleOpenURL(globalConfig.url_to_handle)
}
