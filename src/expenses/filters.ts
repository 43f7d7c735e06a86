import { type Filter, filterBy } from '../core/files/lists'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'

/** The expenses that pass every filter. One for report statuses means the reports that have them now. */
export function applyFilters(expenses: Expense[], filters: Filter[], reports: Report[]): Expense[] {
  const resolved = filters.map((filter) => {
    if (filter.name !== 'reportStatus') return filter
    const inStatus = reports.filter(({ status_id }) => filter.statusIds?.includes(status_id))
    return { ...filter, value: inStatus.map(({ _id }) => _id) }
  })
  return filterBy(expenses, resolved)
}
