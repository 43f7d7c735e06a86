import { globalConfig } from '../core/config/global'
import type { Category } from '../core/records/category'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import type { ReportAction } from '../core/records/workflow'
import { modules } from '../core/registry'
import type { TextKey } from '../core/text_keys'
import { fillContextMenu } from '../navigation/context_menu'
import { ListPlace } from '../ui/list_place'
import { getLocalizedString } from '../ui/localization'
import { currentPage } from '../ui/page'
import { appStatusManager } from '../ui/status_store'
import { loadPartialTemplate } from '../ui/templates'
import * as reportRepository from './report_repository'

const { km } = globalConfig.tickets.types

type ListContext = Awaited<ReturnType<typeof modules.expenseController.listContext>>
type ExpenseList = ReturnType<typeof modules.expenseController.inTwoParts>[number]

/** How a screen with a report of somebody else differs. */
interface DetailRoutes {
  /** What a tap on an expense opens. */
  expensesTemplate?: string
  /** What shows the history. */
  commentsRoute?: string
}

/** What "report_detail" is drawn from. */
export interface ReportDetailData extends DetailRoutes {
  report: Report
  expenses: Expense[]
  /** The days that the user sees at once, and those further down. */
  list: ExpenseList
  rest: ExpenseList
  amount: number
  amount_km: number
  /** With a "," and at least two decimals. */
  payableAmount: string
  company_currency: string
}

/** The categories with the limits that count for a report: once approved, it keeps its own. */
export function categoriesInForce(report: Report, categories: Category[]): Category[] {
  const { tariff } = report
  if (!tariff?.categories?.length || !reportRepository.statusTypeApproved(report)) return categories
  return modules.categoryRepository.getCategoriesFromTariff(tariff, categories)
}

/** Who comes back from an expense goes on with the next. */
export const place = new ListPlace()

/** Puts together what the screen of a report shows, of one's own or of a team's. */
export function getReportDetailData(
  report: Report,
  expenses: Expense[],
  context: ListContext,
  routes: DetailRoutes = {},
): ReportDetailData {
  const { getExpensesTotalAmount, getTotalPayableAmount } = modules.expenseRepository
  const { company_id } = report
  const company_currency = modules.companyRepository.getCompanyCurrencyCode(company_id)
  const tickets = modules.expenseController.daysOf(expenses)
  const { expensesTemplate } = routes
  const ofReport = { expensesTemplate, status_id: report.status_id }
  const shown = { ...context, tickets, company_currency, company_id, report: ofReport }
  const [list, rest] = modules.expenseController.inTwoParts(shown, place.rows || undefined)
  return {
    commentsRoute: 'report_comments',
    ...routes,
    report,
    expenses,
    list,
    rest,
    amount: getExpensesTotalAmount(expenses),
    amount_km: getExpensesTotalAmount(
      expenses.filter(({ type_id }) => type_id === km),
      'distance',
    ),
    payableAmount: getTotalPayableAmount(expenses, categoriesInForce(report, context.categories ?? [])),
    company_currency,
  }
}

/** What follows the drawing of a report, whoever's it is. */
export function completeReportDetail({ report, expenses, rest }: ReportDetailData): void {
  appStatusManager.setStatus(report, 'report')
  appStatusManager.keepStatus(expenses, 'report_expenses')
  const rows = currentPage().querySelector<HTMLElement>('.report-expenses')
  if (!rows) return
  modules.expenseController.drawWhenNear(rows, rest)
}

/** Says under the report's status what the user can do with it now. */
export function showActions(report: Report, actions: ReportAction[]): void {
  const box = currentPage().querySelector('.report-status')
  const pendingActions = actions.some(({ taken }) => taken)
  if (box) loadPartialTemplate('report_actions_select', box, { report, actions, pendingActions })
}

interface MenuOptions {
  edit?: boolean
  summary?: boolean
  pdf?: boolean
  remove?: boolean
}

/** Fills the menu behind the dots with what can be done with a report. */
export function loadReportContextMenu(id: string, { edit, summary, pdf, remove }: MenuOptions): void {
  const option = (name: TextKey, more: object) => ({ name: getLocalizedString(name), ...more })
  fillContextMenu([
    edit &&
      reportRepository.mayFillReports() &&
      option('lang-edit-report', { event_class: 'js-edit-report', data_attributes: { id } }),
    summary &&
      option('lang-view-report-summary', { data_attributes: { ruta: 'reportSummary', animation: 'slide:right', id } }),
    pdf && option('lang-download-pdf', { data_attributes: { ruta: 'downloadReport', id } }),
    remove &&
      option('lang-delete-report', { color: 'color-3', event_class: 'js-delete-report', data_attributes: { id } }),
  ])
}
