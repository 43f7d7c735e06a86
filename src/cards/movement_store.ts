import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import type { ZelCardMovement } from '../core/records/zel_card'
import { modules } from '../core/registry'
import type { CardId } from './zel_cards'

/** With the user's expense that it has paid, and its report. */
export type MovementWithExpense = ZelCardMovement & { expense?: Expense & { report?: Report } }

const fileOf = (cardId: CardId) => `zelCardMovements_${cardId}`

/** Keeps a card's movements for the time without a network; nobody waits for it. */
export function saveZelCardMovements(movements: ZelCardMovement[], cardId: CardId): void {
  // The expenses that the given records are joined with later don't belong into the file.
  const asReceived = movements.map((movement) => ({ ...movement }))
  file_manager
    .writeJSONInFile(fileOf(cardId), asReceived)
    .catch((error) => logError(error, 'SAVING_ZEL_CARD_MOVEMENTS_ERROR'))
}

/** The last that were downloaded. Each caller has its own: their expenses are written into them. */
export async function getZelCardMovementsFromFile(cardId: CardId): Promise<ZelCardMovement[]> {
  try {
    return structuredClone(await readList<ZelCardMovement>(fileOf(cardId)))
  } catch (error) {
    logError(error, 'GETTING_ZEL_CARD_MOVEMENTS_ERRROR')
    return []
  }
}

/** The movement that has made an expense. */
function paymentOf({ movement_ids }: Expense): string | undefined {
  const link = movement_ids?.[0]
  return typeof link === 'object' ? link.movement_id : undefined
}

/** Writes into each of the given movements the expense on the phone that it has paid; it may have changed since the last time. */
export async function getZelCardMovementsWithAssociatedExpense(
  movements: MovementWithExpense[],
  cardId: CardId,
): Promise<MovementWithExpense[]> {
  try {
    const [expenses, reports] = await Promise.all([readList<Expense>('tickets'), readList<Report>('reports')])
    const id = Number.parseInt(String(cardId), 10)
    const ofCard = modules.expenseRepository.getExpensesWithReport(
      expenses.filter(({ zel_card_id }) => zel_card_id === id),
      reports,
    )
    for (const movement of movements) movement.expense = ofCard.find((expense) => paymentOf(expense) === movement._id)
  } catch (error) {
    logError(error, 'GETTING_MOVEMENTS_ASSOCIATED_WITH_EXPENSES_ERROR')
  }
  return movements
}
