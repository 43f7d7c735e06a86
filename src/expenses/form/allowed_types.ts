import { globalConfig } from '../../core/config/global'

const { TICKET_ID, INVOICE_ID } = globalConfig.entities
/** In the order of their slides. */
const standardTypes: number[] = [TICKET_ID, INVOICE_ID]

interface TypeQuestion {
  /** What the company or the user allows. */
  settingsEntityIds?: unknown
  /** What the category allows. */
  categoryEntityIds?: unknown
  expenseType: number
  /** A stored expense opens as it was saved, whatever has become of the rules. */
  opensStored: boolean
}

const isFilled = (list: unknown): list is number[] => Array.isArray(list) && list.length > 0

const validateEntityIds = (entityIds: unknown): number[] | false =>
  isFilled(entityIds) && standardTypes.filter((id) => entityIds.includes(id))

/** Decides between receipt and invoice: which of them an expense may be, and which one it is. */
export function processExpenseEntityPrioritization(question: TypeQuestion): {
  entityIds: number[]
  expenseType: number
} {
  const { settingsEntityIds, categoryEntityIds, expenseType, opensStored } = question
  const bySettings = validateEntityIds(settingsEntityIds)
  const byCategory = isFilled(categoryEntityIds) ? categoryEntityIds : standardTypes
  const entityIds = isFilled(bySettings) ? bySettings : byCategory
  if (entityIds.includes(expenseType)) return { entityIds, expenseType }
  if (opensStored) return { entityIds: standardTypes, expenseType }
  return { entityIds, expenseType: entityIds[0]! }
}
