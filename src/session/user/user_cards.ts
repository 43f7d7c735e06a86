import type { Card } from '../../core/records/card'
import { getCurrentUser } from './user'

/** The cards in use, and the one that an expense was paid with, whatever has become of it. */
export const getUserCards = (expenseCardId?: number | string | null): Card[] =>
  (getCurrentUser().cards ?? []).filter(({ id, active }) => active || String(id) === String(expenseCardId))

export const getCurrentUserDefaultCardId = (): number | null => getUserCards()[0]?.id ?? null
