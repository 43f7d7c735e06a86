import { isEmpty } from 'lodash-es'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'

/** What the form of the filter holds. With nothing in it, all movements are shown. */
export interface MovementFilter {
  description?: string
  date_from?: string
  date_to?: string
  amount_from?: number
  amount_to?: number
  /** Without one, any that the form offers: the service has more. */
  status?: number
}

export const statuses = [0, 1, 2, 3]

/** Until the user chooses something else: what waits to be reconciled. */
const byDefault: MovementFilter = { status: 0 }

export const currentFilter = (): MovementFilter => getJSONFromLocalStorage('movementsFilters', byDefault)

export const keepFilter = (filter: MovementFilter): void => saveJSONInLocalStorage(filter, 'movementsFilters')

/** What the service is asked for. */
export function paramsOf(filter: MovementFilter): Record<string, string | number> {
  if (isEmpty(filter)) return {}
  const { description, date_from, date_to, amount_from, amount_to, status = statuses.join() } = filter
  return {
    ...(description && { description }),
    ...(date_from && { mov_date_min: date_from }),
    ...(date_to && { mov_date_max: date_to }),
    ...(amount_from !== undefined && { amount_min: amount_from }),
    ...(amount_to !== undefined && { amount_max: amount_to }),
    status,
  }
}
