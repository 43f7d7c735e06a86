import { globalConfig } from '../../core/config/global'
import type { Expense } from '../../core/records/expense'
import type { TextKey } from '../../core/text_keys'
import { sideMenuController } from '../../navigation/side_menu'
import { hasExternalConciliation } from '../payment/payment_methods'
import { isExternallyConciliated } from '../payment/reconciliation_status'

const { payment_method_ids, types } = globalConfig.tickets

/** A quiet sign in a row: an icon with the key of the text that says what it means, or the number of alerts. */
export type Mark = { icon: string; label: TextKey } | { count: number; color: string }

/** How far an expense is reconciled, as the class of its sign. */
export function getReconciliationTagClass(expense: Expense): string {
  const { conciliation_status } = expense
  if (conciliation_status === 1 || conciliation_status === 4 || isExternallyConciliated(expense))
    return 'gasto-conciliado'
  if (conciliation_status === 2) return 'gasto-descuadrado'
  return conciliation_status === 3 ? 'gasto-no-conciliable' : 'gasto-pendiente'
}

/** Whether the user reconciles, and where: asked once for a list. */
export const reconciliation = () => ({
  inApp: sideMenuController.showConciliationsOption(),
  outside: sideMenuController.showExternalConciliationsOption(),
})

export function showConciliationStatusIcon(expense: Expense, { inApp, outside } = reconciliation()): boolean {
  const { payment_method_id, type_id } = expense
  const byCard = payment_method_id === payment_method_ids.tarjeta && expense.card_id && !expense.zel_card_id
  if (inApp && byCard && (type_id === types.ticket || type_id === types.factura)) return true
  return outside && !!payment_method_id && hasExternalConciliation(payment_method_id)
}

/** In a report, or left out of the one that it was meant for. */
export function reportMark({ report_id, assign_report_failure }: Expense): Mark | undefined {
  if (report_id) return { icon: 'icon-pack', label: 'lang-report' }
  return assign_report_failure ? { icon: 'icon-pack color-3', label: 'lang-report' } : undefined
}

const reconciliationLabels: Record<string, TextKey> = {
  'gasto-conciliado': 'lang-conciliado',
  'gasto-descuadrado': 'lang-descuadrado',
  'gasto-no-conciliable': 'lang-no-conciliable',
  'gasto-pendiente': 'lang-pendiente',
}

export function reconciliationMark(expense: Expense): Mark {
  const state = getReconciliationTagClass(expense)
  return { icon: `icon-reconciliations icon-${state}`, label: reconciliationLabels[state]! }
}
