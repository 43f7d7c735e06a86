import type { Expense } from '../../core/records/expense'
import { dayjs } from '../../ui/dates'

/** One that says nothing of its time is shown among today's, where it will be noticed. */
const moment = ({ date, created_at }: Expense): string => date || created_at || dayjs().format('YYYY-MM-DD')

/**
 * The expenses by the first characters of their moment: "YYYY-MM" or "YYYY-MM-DD". Lists are in the order of time, so most
 * fall into the group of the one before.
 */
function groupByTime<T extends Expense>(list: T[], length: number): Record<string, T[]> {
  const groups: Record<string, T[]> = {}
  let time = ''
  let group: T[] | undefined
  for (const expense of list) {
    const own = moment(expense)
    if (!group || !own.startsWith(time)) {
      time = own.slice(0, length)
      groups[time] ??= []
      group = groups[time]!
    }
    group.push(expense)
  }
  return groups
}

let grouped: { list: Expense[]; months: Record<string, Expense[]> } = { list: [], months: {} }

/** The expenses of each month; a list is gone through once, however many months are looked at. */
function byMonth<T extends Expense>(list: T[]): Record<string, T[]> {
  if (grouped.list !== list) grouped = { list, months: groupByTime(list, 'YYYY-MM'.length) }
  return grouped.months as Record<string, T[]>
}

/** The months that hold an expense, oldest first. */
export const monthsOf = (list: Expense[]): string[] => Object.keys(byMonth(list)).sort()

/** The days of a month, the newest first, with their expenses in the order of the list. */
export const daysOfMonth = <T extends Expense>(list: T[], month: string): Record<string, T[]> =>
  daysOf(byMonth(list)[month] ?? [])

/** The same of a whole list. */
export function daysOf<T extends Expense>(list: T[]): Record<string, T[]> {
  const days = Object.entries(groupByTime(list, 'YYYY-MM-DD'.length))
  return Object.fromEntries(days.sort(([one], [other]) => (one < other ? 1 : -1)))
}
