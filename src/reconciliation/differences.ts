import { getActiveCompanyId } from '../core/current_user'
import { features } from '../core/features'
import type { Expense } from '../core/records/expense'
import type { Movement } from '../core/records/movement'
import type { Comparison, Difference } from '../core/records/reconciliation'
import { modules } from '../core/registry'

type MatchState = 'success' | 'warning' | 'error'

const signs = {
  success: { icon: 'icon-check', meaning: 'lang-match-equal' },
  warning: { icon: 'icon-warning', meaning: 'lang-match-tolerated' },
  error: { icon: 'icon-close', meaning: 'lang-match-different' },
} satisfies Record<MatchState, object>

export function getStatusFromMatchesDataTable({ diff, insideTolerance, errors }: Difference): MatchState {
  if (diff === 0 && errors.length === 0) return 'success'
  const isTolerant = features.hasFeature(features.FEATURE_TOLERANCE_ON_CONCILIATIONS)
  return isTolerant && insideTolerance === true ? 'warning' : 'error'
}

/** The sign of a compared field, and the key of the text that says the same. */
export const getIconFromMatchesDataTable = (difference: Difference) => signs[getStatusFromMatchesDataTable(difference)]

interface Amounts {
  expense?: Pick<Expense, 'amount'>
  movements?: Pick<Movement, 'amount'>[]
}

/** Whether only the company's tolerance lets the amounts of a proposed pair pass. Refunds may have another sign. */
export function isMatchedWithTolerance({ expense, movements = [] }: Amounts): boolean {
  const amount = Math.abs(expense?.amount ?? 0)
  return amount > 0 && movements.some((one) => one.amount && Math.abs(one.amount) !== amount)
}

/** Whether the user has to say why the two sides differ. */
export const getShowReasonFromMatchesDataTable = ({ diffs }: Comparison): boolean =>
  Object.entries(diffs).some(
    ([field, { diff, insideTolerance }]) => diff !== 0 && !(field === 'amount' && insideTolerance === true),
  )

/** Whether only the exchange rates differ: the expense is going to take over the bank's amount. */
export function isExchangedByBank({ expenses, movements }: Comparison): boolean {
  const [expense, movement] = [expenses[0], movements[0]]
  if (!expense || !movement || expenses.length > 1 || movements.length > 1) return false
  const { original_amount, original_currency_code } = movement.currency_conversion ?? {}
  const ofCompany = modules.companyRepository.getCompanyCurrencyCode(getActiveCompanyId())
  const isForeign = expense.currency !== ofCompany && original_currency_code !== ofCompany
  const number = (amount: unknown) => Number.parseFloat(String(amount))
  const isSamePrice = number(expense.rate_amount) === number(original_amount)
  return isForeign && isSamePrice && Math.abs(number(expense.amount) - number(movement.amount)) > 0
}
