import type { Expense } from '../../src/core/records/expense.ts'
import type { Movement } from '../../src/core/records/movement.ts'
import { at, daysAgo, stamp } from './dates.ts'
import { money } from './spending.ts'

export interface Reconciliation {
  movement_ids: string[]
  expense_ids: string[]
  /** Why the two differ. */
  motif?: string
}

/** Payments are settled a month after they were made; some of the newer ones differ from their expense. */
const settledAfter = 30

/** The bank's side of what a person has paid by card, newest first, and what has been reconciled of it. */
export function bankMovements(expenses: Expense[]): { movements: Movement[]; reconciliations: Reconciliation[] } {
  const settled = stamp(daysAgo(settledAfter))
  const reconciliations: Reconciliation[] = []
  const paid = expenses.filter((one) => one.card_id && one.conciliation_status !== 3).slice(0, 90)
  const movements = paid.map((expense, index): Movement => {
    const _id = `m${index + 1}`
    const isSettled = expense.date! < settled
    // A tip, or a rate of another day.
    const difference = !isSettled && index % 6 === 2 ? 0.8 : 0
    if (isSettled) {
      Object.assign(expense, { conciliation_status: 1, movement_ids: [_id] })
      reconciliations.push({ movement_ids: [_id], expense_ids: [expense._id] })
    }
    return {
      _id,
      description: expense.name?.toUpperCase() ?? '',
      mov_date: expense.date!,
      amount: money(expense.amount + difference),
      currency_code: 'EUR',
      currency_conversion: {
        original_amount: Number(expense.rate_amount ?? expense.amount),
        original_currency_code: expense.currency ?? 'EUR',
      },
      conciliation_status: isSettled ? 1 : 0,
      card_id: expense.card_id!,
    }
  })
  const mismatch = paid.find((one) => one.conciliation_status === 1)
  const first = reconciliations[0]
  if (mismatch && first) {
    first.motif = 'El restaurante cobró una copa de más'
    mismatch.conciliation_status = 2
    movements.find((one) => one._id === first.movement_ids[0])!.conciliation_status = 2
  }
  return {
    movements: [...unclaimed(), ...movements].sort((a, b) => (a.mov_date < b.mov_date ? 1 : -1)),
    reconciliations,
  }
}

/** Payments that nobody has recorded yet. */
const unclaimed = (): Movement[] =>
  [
    [2, 27.3, 'MESON EL FARO'],
    [8, 11.9, 'PARKING CIUDAD VIEJA'],
    [13, 64, 'ESTACION DE SERVICIO A7'],
  ].map(([ago, amount, description], index) => ({
    _id: `m${901 + index}`,
    description: String(description),
    mov_date: stamp(at(daysAgo(Number(ago)), 13, 20)),
    amount: Number(amount),
    currency_code: 'EUR',
    currency_conversion: { original_amount: Number(amount), original_currency_code: 'EUR' },
    conciliation_status: 0,
    card_id: 401,
  }))
