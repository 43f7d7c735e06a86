import { globalConfig } from '../../core/config/global'
import type { State } from '../../core/state_models'

const { TICKET_ID, INVOICE_ID } = globalConfig.entities
/** In the order of their slides. */
const standardTypes: number[] = [TICKET_ID, INVOICE_ID]

interface TypeQuestion {
  /** What the company or the user allows. */
  settingsEntityIds?: unknown
  /** What the category allows. */
  categoryEntityIds?: unknown
  /** "new" for a new expense. */
  expenseId: string
  expenseType: number
  expenseModel: State
}

const isFilled = (list: unknown): list is number[] => Array.isArray(list) && list.length > 0

const validateEntityIds = (entityIds: unknown): number[] | false =>
  isFilled(entityIds) && standardTypes.filter((id) => entityIds.includes(id))

/** Decides between receipt and invoice: which of them an expense may be, and which one it is. */
export function processExpenseEntityPrioritization(question: TypeQuestion): {
  entityIds: number[]
  expenseType: number
} {
  const { settingsEntityIds, categoryEntityIds, expenseId, expenseType, expenseModel } = question
  const bySettings = validateEntityIds(settingsEntityIds)
  const byCategory = isFilled(categoryEntityIds) ? categoryEntityIds : standardTypes
  const entityIds = isFilled(bySettings) ? bySettings : byCategory
  if (entityIds.includes(expenseType)) return { entityIds, expenseType }
  // A stored one opens as it was saved, whatever has become of the rules.
  if (expenseId !== 'new' && expenseModel.getData('first_render') === true)
    return { entityIds: standardTypes, expenseType }
  return { entityIds, expenseType: entityIds[0]! }
}
