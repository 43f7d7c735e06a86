import { groupBy, sumBy } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import { getActiveCompanyId } from '../core/current_user'
import { features } from '../core/features'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import { OPEN } from '../core/records/report_status'
import type { ReportType } from '../core/records/report_type'
import { modules } from '../core/registry'
import { dayjs } from '../ui/dates'
import { filterActiveAlerts } from '../ui/values/alerts'
import * as reportStatusRepository from './report_status_repository'
import * as reportTypesRepository from './report_types_repository'

const { km } = globalConfig.tickets.types

interface ReportRow {
  report: Report
  type: ReportType | null
  amount: number
  currency: string
  distance: number
  alerts?: { count: number; color: string }
  canDelete: boolean
}

export interface ReportList {
  /** "YYYY-MM", newest first. */
  months: { month: string; rows: ReportRow[] }[]
  displayStatus: boolean
}

/** The server deletes none that somebody has to approve, or that a travel needs. */
export const canDeleteReport = ({ status_id, travel_id }: Report): boolean =>
  reportStatusRepository.isStatusOfType(OPEN, status_id) && !travel_id

/** The reports by the month in which they were made, each with what its expenses add up to. */
export function listOfReports(reports: Report[], expenses: Expense[]): ReportList {
  const expensesOf = groupBy(expenses, 'report_id')
  const currency = modules.companyRepository.getCompanyCurrencyCode(getActiveCompanyId())
  const displayStatus = features.hasFeature(features.FEATURE_REPORT_STATUS)
  const showsAlerts = displayStatus && features.hasFeature(features.FEATURE_APP_ALERTS)

  function row(report: Report): ReportRow {
    const own = expensesOf[report._id] ?? []
    const alerts = showsAlerts ? filterActiveAlerts(report.alerts) : []
    return {
      report,
      type: reportTypesRepository.findReportTypeById(report.report_type_id),
      amount: modules.expenseRepository.getExpensesTotalAmount(own),
      currency,
      distance: sumBy(own, ({ type_id, distance }) => (type_id === km ? Number(distance) || 0 : 0)),
      ...(alerts.length > 0 && {
        alerts: { count: alerts.length, color: modules.alertTypesCompanyController.getAlertBadgeColor(alerts) },
      }),
      canDelete: canDeleteReport(report),
    }
  }
  const months = groupBy(reports, ({ created_at }) => (created_at || dayjs().format('YYYY-MM')).slice(0, 7))
  return {
    months: Object.entries(months).map(([month, ofMonth]) => ({ month, rows: ofMonth.map(row) })),
    displayStatus,
  }
}

/** A report in the list of those that the user reviews. */
export function teamReportRow(report: Report) {
  const { companyRepository, expenseRepository } = modules
  const { report_type_id, company_id, expenses = [] } = report
  const company = companyRepository.findCompanyById(company_id) ? company_id : getActiveCompanyId()
  return {
    report,
    icon: report_type_id ? reportTypesRepository.findReportTypeById(report_type_id)?.icon : 'icon-report',
    amount: expenseRepository.getExpensesTotalAmount(expenses),
    company,
    currency: companyRepository.getCompanyCurrencyCode(company),
    hasMileage: expenses.some(({ type_id }) => type_id === km),
    distance: expenseRepository.getExpensesTotalAmount(expenses, 'distance'),
  }
}
