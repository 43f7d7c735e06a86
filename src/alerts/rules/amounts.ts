import { get } from 'lodash-es'
import type { LocalizedMessage } from '../../core/records/alert'
import { round } from '../../ui/values/numbers'
import { compareFieldValue } from '../../ui/values/rule_operators'
import { type Checked, expensesOfReport, numberOf, otherExpenses, type Rule } from './rule'

/** A list of people, or their number; beside them the user, unless the company counts them there. */
function countPeople(guests: unknown, isUserAmongThem: unknown): number {
  const count = Array.isArray(guests) ? guests.length : Number.parseInt(String(guests), 10) || 0
  return isUserAmongThem ? count : count + 1
}

interface Threshold {
  threshold?: number
  /** The company's own field for the people who shared the expense. */
  custom_field_to_check?: string
  is_expense_user_included_on_custom_field?: boolean
  message?: LocalizedMessage
}

export const amountThreshold: Rule<Threshold> = {
  isBroken(config, { amount, custom_fields }) {
    const { threshold, custom_field_to_check, is_expense_user_included_on_custom_field } = config
    const people = custom_field_to_check
      ? countPeople(get(custom_fields, custom_field_to_check), is_expense_user_included_on_custom_field)
      : 1
    // 36.06 / 3 is a little more than 12.02.
    return Boolean(threshold && amount) && round(numberOf(amount) / Math.max(people, 1), 6) > Number(threshold)
  },
  extraData: ({ message, threshold }, { amount }) => ({ message, amount, threshold }),
}

const comparisons = ['=', '==', '===', '!=', '!==', '>', '<', '>=', '<=']

export const comparedAmount: Rule<{ operator?: string; amount_to_compare?: number }> = {
  isBroken({ operator = '', amount_to_compare }, { amount, rate_amount }) {
    // Without a network nobody knows yet what was paid abroad makes.
    if (numberOf(amount) === 0 && numberOf(rate_amount)) return undefined
    return comparisons.includes(operator) && compareFieldValue(numberOf(amount), operator, amount_to_compare)
  },
}

/** A route that the user has chosen from the company's list has its distance from there. */
export const distanceThreshold: Rule<{ threshold?: number | string }> = {
  typesMatter: 'for alerts',
  isBroken: ({ threshold }, { distance, custom_fields }) =>
    (custom_fields?.__trayecto ?? '') === '' && numberOf(distance) > numberOf(threshold),
}

/** Sums of cents have to be rounded: 0.1 and 0.2 are more than 0.3. */
export const sumOf = (records: Checked[], field: string): number =>
  round(
    records.reduce((sum, record) => sum + (numberOf(get(record, field)) || 0), 0),
    2,
  )

const dayOf = ({ date }: Checked) => String(date ?? '').split(' ')[0]!

interface Limits {
  limit_field?: string
  limit_by_day?: number
  limit_in_report?: number
}

export const limitOfDayOrReport: Rule<Limits> = {
  typesMatter: 'never',
  isBroken({ limit_field = '', limit_by_day, limit_in_report }, element, context) {
    if (!context.expenses) return undefined
    const day = dayOf(element)
    // Of thousands, few are of that day.
    const isOfDay = (other: Checked) => String(other.date ?? '').startsWith(day) && dayOf(other) === day
    const exceeds = (limit: number | undefined, isCounted: (other: Checked) => unknown) =>
      Boolean(limit) && sumOf([...otherExpenses(context).filter(isCounted), element], limit_field) > Number(limit)
    return (
      exceeds(limit_by_day, isOfDay) ||
      exceeds(limit_in_report, ({ report_id }) => report_id && report_id === element.report_id)
    )
  },
}

export const reportTotal: Rule<{ limit_amount?: number | string }> = {
  typesMatter: 'never',
  overriddenBy: 'statuses',
  onlyWarns: true,
  isBroken: ({ limit_amount }, element, context) =>
    sumOf(expensesOfReport(element, context), 'amount') > numberOf(limit_amount),
}
