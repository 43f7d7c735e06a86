import type { Dayjs } from 'dayjs'
import { get } from 'lodash-es'
import { modules } from '../../core/registry'
import type { Counted } from './counts'
import { dateOf, type Rule } from './rule'

/** How many expenses a day of a travel may have. */
interface DayType {
  count?: number
  /** More for who leaves by this time ... */
  addIfBefore?: AddOn[]
  /** ... or comes back at this time or later. */
  addIfAfter?: AddOn[]
}

interface AddOn {
  /** "HH:mm". */
  time: string
  count: number
}

interface TravelDays {
  singleDayTrip?: DayType
  firstDay?: DayType
  middleDay?: DayType
  lastDay?: DayType
  /** How much later or earlier still counts as in time. */
  timeThresholdInMinutes?: number
}

function at(day: Dayjs, time: string): Dayjs {
  const [hour, minute] = time.split(':').map(Number)
  return day.startOf('day').hour(hour!).minute(minute!)
}

const sum = (addOns: AddOn[]) => addOns.reduce((total, { count }) => total + count, 0)

/** The most expenses of a travel that its day can have; none outside of the travel. */
export function obtainMaxNumberOfElementsForDate(config: TravelDays, from: Dayjs, to: Dayjs, date: Dayjs): number {
  const { singleDayTrip, firstDay, middleDay, lastDay, timeThresholdInMinutes: tolerance = 0 } = config
  const [start, end] = [from.subtract(tolerance, 'minute'), to.add(tolerance, 'minute')]
  if (date.isBefore(start) || date.isAfter(end)) return 0
  const before = (day?: DayType) => sum((day?.addIfBefore ?? []).filter(({ time }) => !start.isAfter(at(from, time))))
  const after = (day?: DayType) => sum((day?.addIfAfter ?? []).filter(({ time }) => !end.isBefore(at(to, time))))
  if (from.isSame(to, 'day')) return (singleDayTrip?.count ?? 0) + before(singleDayTrip) + after(singleDayTrip)
  if (date.isSame(from, 'day')) return (firstDay?.count ?? 0) + before(firstDay)
  if (date.isSame(to, 'day')) return (lastDay?.count ?? 0) + after(lastDay)
  return from.add(1, 'day').isBefore(to, 'day') ? (middleDay?.count ?? 0) : 0
}

export const expensesOfTravelDay: Rule<TravelDays> = {
  isOfEachExpense: true,
  isBroken(config, element, context) {
    if (!context.expenses) return undefined
    const report = context.report ?? get(element, 'report')
    const [from, to, date] = [dateOf(report?.date_from), dateOf(report?.date_to), dateOf(element.date)]
    if (!from || !to || !date || !from.isBefore(to)) return false
    const inReport = context.expenses.filter(
      ({ report_id, deleted_at }) => report_id && String(report_id) === String(report?.id) && !deleted_at,
    )
    const { getSameEntityAndDayExpensesCount: alike } = modules.expenseController
    const others = alike(inReport, context.elementId, element as Counted, config.entities_ids)
    return others.length + 1 > obtainMaxNumberOfElementsForDate(config, from, to, date)
  },
  extraData: ({ message }) => ({ message }),
}
