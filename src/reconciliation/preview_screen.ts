import './reconciliation.css'
import './matches_table.css'
import { modules } from '../core/registry'
import { getShowReasonFromMatchesDataTable, isExchangedByBank } from './differences'
import { canConciliateMismatches, getPermissions } from './grants'
import { getMatchesDataTable } from './matches_table'
import { matchDiffsMultiple } from './requests'

export { showError as explain } from './grants'

/** What the server thinks of the chosen movements and expenses, before they are reconciled. */
export async function load(movementIds: string[], expenseIds: string[]) {
  const [comparison, context] = await Promise.all([
    matchDiffsMultiple(movementIds, expenseIds),
    modules.expenseController.listContext(),
  ])
  const { expenses, movements } = comparison
  const matches = getMatchesDataTable(comparison)
  const isLetThrough = matches.header.every(({ status }) => status !== 'error')
  return {
    ...context,
    expenses,
    movements,
    matches,
    showReason: getShowReasonFromMatchesDataTable(comparison),
    showMessage: isExchangedByBank(comparison),
    canConciliate: Boolean(getPermissions().reconcile) && (canConciliateMismatches() || isLetThrough),
  }
}
