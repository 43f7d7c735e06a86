import { getActiveCompanyId } from '../core/current_user'
import { features } from '../core/features'
import type { Expense } from '../core/records/expense'
import type { Movement } from '../core/records/movement'
import { modules } from '../core/registry'
import type { Helpers } from '../ui/templates'

/** How one field of the compared movements and expenses differs. */
export interface Difference {
  diff: number
  errors: unknown[]
  /** The company lets it pass. */
  insideTolerance: boolean
  /** The field's values, in the order of the records. */
  movements: unknown[]
  expenses: unknown[]
}

/** The server's comparison. It may know of more fields than the user sees. */
export interface DifferenceTable {
  expenses: Expense[]
  movements: Movement[]
  diffs: Record<string, Difference>
}

export type MatchState = 'success' | 'warning' | 'error'

const looks = {
  success: { icon: 'icon-check', color: 'color-1', ground: 'concilied-ok' },
  warning: { icon: 'icon-warning', color: 'color-2', ground: 'concilied-ok-tolerance' },
  error: { icon: 'icon-close', color: 'color-3', ground: 'concilied-error' },
} satisfies Record<MatchState, object>

function stateOf(diff: unknown, insideTolerance: unknown, errors: unknown[] = []): MatchState {
  if (diff === 0 && errors.length === 0) return 'success'
  const isTolerant = features.hasFeature(features.FEATURE_TOLERANCE_ON_CONCILIATIONS)
  return isTolerant && insideTolerance === true ? 'warning' : 'error'
}

export const getStatusFromMatchesDataTable = ({ diff, insideTolerance, errors }: Difference): MatchState =>
  stateOf(diff, insideTolerance, errors)

export const getIconFromMatchesDataTable = (difference: Difference): string =>
  looks[getStatusFromMatchesDataTable(difference)].icon

/** For templates that show a single difference. */
export const matchHelpers: Helpers = {
  getMatchIcon: (diff, insideTolerance) => looks[stateOf(diff, insideTolerance)].icon,
  getMatchColor: (diff, insideTolerance) => looks[stateOf(diff, insideTolerance)].color,
  getMatchBgColor: (diff, insideTolerance) => looks[stateOf(diff, insideTolerance)].ground,
}

interface ProposedPair {
  expense?: Pick<Expense, 'amount'>
  movements?: Pick<Movement, 'amount'>[]
}

/** Whether only the company's tolerance lets the amounts of a proposed pair pass. Refunds may have another sign. */
export function isMatchedWithTolerance({ expense, movements = [] }: ProposedPair): boolean {
  const amount = Math.abs(Number(expense?.amount))
  return amount > 0 && movements.some((one) => Number(one.amount) && Math.abs(Number(one.amount)) !== amount)
}

/** Whether the user has to say why the two sides differ. */
export const getShowReasonFromMatchesDataTable = ({ diffs }: DifferenceTable): boolean =>
  Object.entries(diffs).some(
    ([field, { diff, insideTolerance }]) => diff !== 0 && !(field === 'amount' && insideTolerance === true),
  )

/** Whether only the exchange rates differ: the expense is going to take over the bank's amount. */
export function isExchangedByBank({ expenses, movements }: DifferenceTable): boolean {
  const [expense, movement] = [expenses[0], movements[0]]
  if (!expense || !movement || expenses.length > 1 || movements.length > 1) return false
  const { original_amount, original_currency_code } = movement.currency_conversion ?? {}
  const ofCompany = modules.companyRepository.getCompanyCurrencyCode(getActiveCompanyId())
  const isForeign = expense.currency !== ofCompany && original_currency_code !== ofCompany
  const number = (amount: unknown) => Number.parseFloat(String(amount))
  const isSamePrice = number(expense.rate_amount) === number(original_amount)
  return isForeign && isSamePrice && Math.abs(number(expense.amount) - number(movement.amount)) > 0
}
