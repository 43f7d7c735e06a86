/*
 * Sorts expenses into reports, by month or by travel, and takes each report through a series of
 * statuses with a history entry for each step. Both ways of filing choose the period and the
 * statuses, then leave the building to one common function. The given expenses are changed in
 * place: they receive the id of their report.
 */
import { groupBy } from 'lodash-es'
import type { Expense } from '../../src/core/records/expense.ts'
import type { Report } from '../../src/core/records/report.ts'
import { historyEntry } from '../history.ts'
import type { Person, State } from '../state.ts'
import { categories, limitsIn } from './categories.ts'
import { placeIn } from './companies.ts'
import { at, daysAgo, stamp } from './dates.ts'
import { homes } from './homes.ts'
import { type Trip, tripDays } from './journeys.ts'

/** The statuses that a report has gone through, from this month's back. */
const progress = [[], [1], [1, 3], [1, 2], [1, 2, 4], [1, 2, 4, 5]]
/** Sent too early, refused, mended, and paid in the end. */
const longWay = [1, 3, 1, 4, 5]

const remarks: Record<number, string> = {
  1: 'Falta el billete de vuelta, lo pido hoy.',
  3: 'Dos comidas no tienen tique. Corrígelo y vuelve a enviarlo, por favor.',
}

/** Who decides first, by company; Marcos wherever nobody is named. */
const heads: Record<number, number> = { 12: 103, 14: 116 }

/**
 * One object, shared by the reports that reach status 4.
 */
const limits = limitsIn(categories())

type Base = Pick<State, 'users' | 'roles' | 'report_statuses'>

/** Files a person's expenses, newest first, by month; some of this month's are in no report yet. */
export function fileByMonth(base: Base, owner: Person, expenses: Expense[], firstId: number): Report[] {
  const filed: Report[] = []
  // Groups keep the order in which their month first appears, so the expenses must arrive newest
  // first. The number of reports made so far then serves as the age: 0 for the newest month.
  for (const found of Object.values(groupBy(expenses, (expense) => expense.date?.slice(0, 7)))) {
    const report = monthly(base, owner, found[0]!, filed.length, `r${firstId + filed.length}`)
    // In the newest month every third expense, from the first on, stays unfiled: of five, those at
    // 1, 2 and 4 are filed. Older months are filed whole.
    const closed = found.filter((_, index) => filed.length > 0 || index % 3 !== 0)
    for (const expense of closed) expense.report_id = report._id
    filed.push(report)
  }
  return filed
}

/** Takes the expenses of a travel into a report of its own. */
export function fileByTrip(base: Base, owner: Person, expenses: Expense[], trips: Trip[]): Report[] {
  return trips.flatMap((trip, index) => {
    const days = tripDays(trip)
    const found = expenses.filter(({ date }) => days.some((day) => date?.startsWith(day)))
    // A travel without expenses gives no report, but its place still counts, so the next keeps its
    // own id and statuses.
    if (found.length === 0) return []
    const period: Period = [daysAgo(trip.ago), new Date(daysAgo(trip.ago - 2).getTime() - 1000)]
    const way = [[], [1], [1, 4], longWay][index] ?? []
    const details = { workflow_id: 3, report_type_id: 32, travel_id: trip.id, advance_payment_id: trip.advance ?? null }
    const report = written(base, owner, found[0]!, `r${51 + index}`, trip.name, period, way, details)
    for (const expense of found) {
      expense.report_id = report._id
      if (expense.type_id === 4) expense.travel_id = String(trip.id)
    }
    return report
  })
}

type Period = [first: Date, last: Date]

function monthly(base: Base, owner: Person, newest: Expense, age: number, _id: string): Report {
  const [year = 0, month = 1] = (newest.date ?? '').split('-').map(Number)
  const first = new Date(year, month - 1, 1)
  const home = homes[newest.company_id]!
  const name = `${home.report} ${first.toLocaleDateString(home.language, { month: 'long', year: 'numeric' })}`
  // Day 0 of the following month is the last day of this one, whatever its length.
  const period: Period = [first, new Date(year, month, 0, 23, 59, 59)]
  return written(base, owner, newest, _id, name, period, progress[age] ?? progress.at(-1)!)
}

function written(
  base: Base,
  owner: Person,
  { company_id }: Expense,
  _id: string,
  name: string,
  [first, last]: Period,
  way: number[],
  details: Partial<Report> = {},
): Report {
  const report: Report = {
    _id,
    id: _id,
    name,
    comments: null,
    user_id: owner.id,
    company_id,
    ...placeIn(owner, company_id),
    status_id: 0,
    workflow_id: 1,
    report_type_id: 31,
    limits: null,
    travel_id: null,
    advance_payment_id: null,
    date_from: stamp(first),
    date_to: stamp(last),
    custom_fields: {},
    alerts: [],
    history: [],
    created_at: stamp(at(first, 9)),
    updated_at: stamp(at(first, 9)),
    ...details,
  }
  way.forEach((status_id, index) => {
    // The owner sends, 114 takes the steps from 4 on, and the head of the company or 102 those
    // between. If that user isn't found, the owner stands in.
    const by =
      status_id === 1 ? owner : base.users.find(({ id }) => id === (status_id >= 4 ? 114 : (heads[company_id] ?? 102)))
    // Steps are a day and an hour apart, but none goes beyond daysAgo(0).
    const day = new Date(Math.min(at(last, 10 + index).getTime() + index * 86_400_000, daysAgo(0).getTime()))
    const comment = way[index - 1] === 3 ? 'Añadidos los dos tiques.' : (remarks[status_id] ?? null)
    report.history?.push(
      historyEntry(base, report, { status_id }, base.report_statuses, by ?? owner, { comment, at: day }),
    )
    // Comes after the history entry, which is given the report with its former status.
    Object.assign(report, { status_id, updated_at: stamp(day) })
  })
  if (way.includes(4)) report.tariff = limits
  return report
}
