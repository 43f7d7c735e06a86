import { get } from 'lodash-es'
import type { AlertConfig } from '../../core/records/alert'
import { dayjs } from '../../ui/dates'
import { type Checked, dateOf, isCopyOf, type Rule, type RuleContext } from './rule'

export const oldExpense: Rule<{ days?: number; months?: number }> = {
  isBroken({ days, months }, { date }) {
    const limit = dayjs()
      .subtract(Number(days ?? 0), 'day')
      .subtract(Number(months ?? 0), 'month')
      .startOf('day')
    return Boolean(days || months) && (dateOf(date)?.isBefore(limit) ?? false)
  },
  extraData: ({ message, months, days }) => ({ message, months, days }),
}

interface Period {
  skip_blocked_expenses?: boolean
  /** The dates of the report itself, not those that the company has fields for. */
  use_standard?: boolean
  date_from_field?: string
  date_to_field?: string
}

function periodOf(config: AlertConfig & Period, element: Checked, context: RuleContext) {
  const report = context.report ?? get(element, 'report')
  const { use_standard, date_from_field = '', date_to_field = '' } = config
  if (use_standard) return { from: dateOf(report?.date_from), to: dateOf(report?.date_to) }
  const from = dateOf(get(report?.custom_fields, date_from_field))
  const to = dateOf(get(report?.custom_fields, date_to_field))
  return from && to?.isBefore(from) ? {} : { from, to }
}

const timeFormat = 'YYYY-MM-DD HH:mm:ss'

export const dateOutsideReport: Rule<Period> = {
  isOfEachExpense: true,
  isBroken(config, element, context) {
    const date = dateOf(element.date)
    if (!date || (config.skip_blocked_expenses && element.locked_for_edit)) return false
    const { from, to } = periodOf(config, element, context)
    return Boolean(from && date.isBefore(from)) || Boolean(to && date.isAfter(to))
  },
  extraData(config, element, context) {
    const { from, to } = periodOf(config, element, context)
    return {
      message: config.message,
      report_date_from: from?.format(timeFormat) ?? null,
      report_date_to: to?.format(timeFormat) ?? null,
      expense_date: dateOf(element.date)?.format(timeFormat) ?? null,
    }
  },
}

/** A report that begins or ends within another one, or that has no dates. */
export const sameDatesAsOtherReport: Rule<{ check_for_travel?: boolean; statuses_to_check?: number[] }> = {
  typesMatter: 'never',
  overriddenBy: 'statuses',
  onlyWarns: true,
  isBroken({ check_for_travel, statuses_to_check }, { date_from, date_to }, { reports = [], elementId }) {
    const [first, last] = [dateOf(date_from), dateOf(date_to)]
    if (!first || !last) return true
    const isOwn = isCopyOf(elementId)
    return reports.some((report) => {
      const [from, to] = [dateOf(report.date_from), dateOf(report.date_to)]
      if (!from || !to || isOwn(report)) return false
      if (check_for_travel && !report.travel_id) return false
      if (statuses_to_check && !statuses_to_check.includes(report.status_id)) return false
      return [first, last].some((date) => !date.isBefore(from) && !date.isAfter(to))
    })
  },
}
