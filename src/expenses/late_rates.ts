import { isEqual } from 'lodash-es'
import { file_manager } from '../core/files/file_manager'
import type { Expense } from '../core/records/expense'
import { sessionAtWork } from '../core/session_at_work'
import { round } from '../ui/values/numbers'
import { getRateOfDay } from './exchange_rates'
import { listContext } from './month_list'
import { companyCurrency } from './ticket_currency'

/** Saved in another currency while no rate could be had. */
const lacksRate = ({ currency, rate, rate_amount, amount }: Expense): boolean =>
  Boolean(currency) && Boolean(Number(rate_amount)) && !Number(rate) && !Number(amount)

/**
 * Converts what was saved without a rate, before it goes up: the service would take it for nothing. Where there is still
 * none, an expense goes as it is. Rejects when the session ends on the way.
 */
export async function convertLate(waiting: Expense[]): Promise<Expense[]> {
  const unconverted = waiting.filter(lacksRate)
  if (unconverted.length === 0) return waiting
  const session = sessionAtWork()
  const { entities } = await listContext()
  const converted = new Map<Expense, Expense>()
  for (const expense of unconverted) {
    const found = await getRateOfDay(expense.currency!, companyCurrency(), expense.date ?? undefined)
    session.throwIfAborted()
    const rate = Number(found?.rate)
    if (!found || !(rate > 0)) continue
    const decimals = entities?.[Number(expense.type_id)]?.fields.amount?.decimals ?? 2
    const amount = round(Number(expense.rate_amount) / rate, decimals)
    const { date: rate_datetime, source: rate_source } = found
    converted.set(expense, { ...expense, amount, rate: String(rate), rate_datetime, rate_source })
  }
  if (converted.size === 0) return waiting
  await file_manager.changeJSONInFile<Expense>('tickets', (expenses) =>
    expenses.map((current) => {
      const before = waiting.find(({ _id }) => _id === current._id)
      // Whoever has just edited it has had its form ask for a rate.
      return (before && isEqual(before, current) && converted.get(before)) || current
    }),
  )
  return waiting.map((expense) => converted.get(expense) ?? expense)
}
