import { type Expense, expenseShape } from './expense'
import { type Movement, movementShape } from './movement'
import { listIfAny, record, type Shape } from './shape'

/** Expenses and the card movements that they justify; what is done to one is done to all of them. */
export interface Reconciliation {
  /** The first one says why the two sides differ. */
  expenses: (Expense & { pivot?: { motif?: string | null } })[]
  movements: Movement[]
}

/** How far two sides are apart in one field. */
export interface Difference {
  /** Only the number 0 means equal. */
  diff: unknown
  errors: unknown[]
  /** The company lets it pass. */
  insideTolerance: boolean
  /** The field's value in each record, in the order of the records. */
  movements: unknown[]
  expenses: unknown[]
}

/** What the server says of movements and expenses that are to go together. */
export interface Comparison {
  expenses: Expense[]
  movements: Movement[]
  diffs: Record<'amount' | 'date' | 'card_id', Difference> & Record<string, Difference>
}

/** An expense with the movements that the server thinks could be its own. */
export interface ProposedPair {
  expense: Expense
  movements: Movement[]
}

/** What the service says of payments and expenses together. */
export const pairShape: Shape<Reconciliation & ProposedPair> = {
  expense: record(expenseShape),
  expenses: listIfAny(expenseShape),
  movements: listIfAny(movementShape),
}
