import { has, intersection, map } from 'lodash-es'
import type { Filter } from '../../core/files/file_manager'

interface Choosable {
  id: unknown
}

/** What the search panel of the expenses is drawn with, from the filters that are in force. */
export function getTemplateDataFormFilters(
  categories: Choosable[],
  reportStatuses: Choosable[],
  filters: Filter[],
): Record<string, unknown> {
  const named = (name: string) => filters.find((filter) => filter.name === name)
  const data: Record<string, unknown> = {}

  for (const id of named('type')?.value ?? []) data[`type_id_${id}`] = true
  const category = named('category')
  if (category) data.category_filter = intersection(category.value, map(categories, 'id'))
  const status = named('reportStatus')
  if (status) data.reportStatus_filter = intersection(status.statusIds, map(reportStatuses, 'id'))
  if (named('noReport')?.value) data.noReportChecked = true

  for (const name of ['date', 'amount'])
    for (const end of ['from', 'to']) {
      const range = named(name)?.value
      if (has(range, end)) data[`${name}_${end}`] = range[end]
    }
  return data
}
