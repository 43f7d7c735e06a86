import { globalConfig } from '../../core/config/global'
import { settingsRepository } from '../../core/settings'

/** The ids of the types by their names: "ticket", "km" ... */
export const expenseTypes: Record<string, number | undefined> = globalConfig.tickets.types

/** The company's filters of expense lists as JSON, with the type for the name of one ("ticket", "km" ...). */
export function getExpenseFilters(entity: string): string {
  const filters = settingsRepository.getSettings<object[]>('expense_filters') || []
  const type = expenseTypes[entity]
  return JSON.stringify(type === undefined ? filters : [...filters, { name: 'type', value: [type] }])
}
