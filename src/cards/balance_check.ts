import { sumBy } from 'lodash-es'
import { logError } from '../core/logging'
import type { ZelCard, ZelCardMovement } from '../core/records/zel_card'
import { sessionAtWork } from '../core/session_at_work'
import { dayjs } from '../ui/dates'
import { fillDecimals } from '../ui/values/numbers'
import { getZelCardBalances } from './balances'
import { cardAction } from './card_action'
import { getDailyVelocityLimit, getMonthlyVelocityLimit } from './limits'
import type { CardId } from './zel_cards'

/**
 * Compares what a card has spent by its limits with what its movements add up to, and tells the server when they differ.
 * Nobody waits for it.
 */
export async function checkBalances(movements: ZelCardMovement[], card: ZelCard): Promise<void> {
  const session = sessionAtWork()
  try {
    const limits = await getZelCardBalances(card.id).catch((error) => {
      logError(error, 'ZEL_CARD_GETTING_BALANCES_ERROR')
      return []
    })
    if (session.aborted) return
    const now = dayjs()
    const sumOf = (period: string) =>
      fillDecimals(
        sumBy(
          movements.filter(({ mov_date, status }) => mov_date.startsWith(period) && isPayment(status)),
          'amount',
        ),
        2,
        true,
      )
    await registerBalanceError(
      card.id,
      getDailyVelocityLimit(limits)[0].current_balance,
      sumOf(now.format('YYYY-MM-DD')),
      getMonthlyVelocityLimit(limits)[0].current_balance,
      sumOf(now.format('YYYY-MM')),
    )
  } catch (error) {
    logError(error, 'ZEL_CARD_GETTING_BALANCES_ERROR')
  }
}

const isPayment = (status: ZelCardMovement['status']) => status === 'PENDING' || status === 'COMPLETED'

type Sum = number | string

/** True when the server knows of the difference; nothing when there is none. */
export async function registerBalanceError(
  cardId: CardId,
  daily_limit_total: Sum,
  daily_movements_total: Sum,
  month_limit_total: Sum,
  month_movements_total: Sum,
): Promise<boolean | undefined> {
  const isMonthWrong = Number(month_limit_total) !== Number(month_movements_total)
  const isDayWrong = Number(daily_limit_total) !== Number(daily_movements_total)
  if (!isMonthWrong && !isDayWrong) return undefined
  try {
    await cardAction(cardId, 'register-balance-error', {
      ...(isMonthWrong && { has_monthly_balance_error: true, month_limit_total, month_movements_total }),
      ...(isDayWrong && { has_daily_balance_error: true, daily_limit_total, daily_movements_total }),
    })
    return true
  } catch (error) {
    logError(error, 'REGISTERING_BALANCE_ERROR')
    return false
  }
}
