import type { Expense } from '../core/records/expense'
import { dayjs } from '../ui/dates'

/** One that says nothing of its time is shown among today's, where it will be noticed. */
const moment = ({ date, created_at }: Expense): string => date || created_at || dayjs().format('YYYY-MM-DD')

/** "YYYY-MM", the month that an expense is listed under. */
const monthOf = (expense: Expense): string => moment(expense).slice(0, 7)
const dayOf = (expense: Expense): string => moment(expense).slice(0, 10)

/** The one of lodash would bring half of the library along, before the first screen. */
function groupBy<T>(list: T[], keyOf: (item: T) => string): Record<string, T[]> {
  const groups: Record<string, T[]> = {}
  for (const item of list) {
    const group = groups[keyOf(item)]
    if (group) group.push(item)
    else groups[keyOf(item)] = [item]
  }
  return groups
}

let grouped: { list: Expense[]; months: Record<string, Expense[]> } = { list: [], months: {} }

/** The expenses of each month; a list is gone through once, however many months are looked at. */
function byMonth<T extends Expense>(list: T[]): Record<string, T[]> {
  if (grouped.list !== list) grouped = { list, months: groupBy(list, monthOf) }
  return grouped.months as Record<string, T[]>
}

/** The months that hold an expense, oldest first. */
export const monthsOf = (list: Expense[]): string[] => Object.keys(byMonth(list)).sort()

/** The days of a month, the newest first, with their expenses in the order of the list. */
export const daysOfMonth = <T extends Expense>(list: T[], month: string): Record<string, T[]> =>
  daysOf(byMonth(list)[month] ?? [])

/** The same of a whole list. */
export function daysOf<T extends Expense>(list: T[]): Record<string, T[]> {
  const days = Object.entries(groupBy(list, dayOf))
  return Object.fromEntries(days.sort(([one], [other]) => (one < other ? 1 : -1)))
}
