import { isEqual, memoize } from 'lodash-es'
import { file_manager } from '../core/files/file_manager'
import type { ListConfiguration } from '../core/records/entity'
import type { Expense } from '../core/records/expense'
import { sessionAtWork } from '../core/session_at_work'
import { getDecimalsOrDefault, round } from '../ui/values/numbers'
import { type ExchangeRate, getRateOfDay } from './exchange_rates'
import { listContext } from './month_list'
import { exchangeBases } from './tax_lines'
import { companyCurrency } from './ticket_currency'

/** Saved in another currency while its day's rate could not be had: without any, or with one of unknown source. */
const lacksRate = ({ currency, rate, rate_amount, rate_source, amount, locked_for_edit }: Expense): boolean =>
  Boolean(currency && Number(rate_amount)) && !locked_for_edit && (Number(rate) ? rate_source === '' : !Number(amount))

/** At the rate of its day, unless its user has typed what it makes in the company's currency. */
function convert(expense: Expense, found: ExchangeRate, entities?: ListConfiguration): Expense {
  const { taxes } = expense
  const configuration = entities?.[Number(expense.type_id)]
  const { fields } = configuration?.categories?.[Number(expense.category_id)]?.entity ?? configuration ?? {}
  const amountAt = (rate: unknown) =>
    round(Number(expense.rate_amount) / Number(rate), getDecimalsOrDefault(fields?.amount?.decimals))
  if (Number(expense.rate) && amountAt(expense.rate) !== Number(expense.amount)) return expense
  const amount = amountAt(found.rate)
  return {
    ...expense,
    amount,
    rate: String(found.rate),
    rate_datetime: found.date,
    rate_source: found.source,
    ...(taxes && { taxes: exchangeBases(taxes, Number(expense.amount) || Number(expense.rate_amount), amount) }),
  }
}

/**
 * Converts what was saved without its rate, before it goes up: the service would take it for nothing. Where there is still
 * none, an expense goes as it is. Rejects when the session ends on the way.
 */
export async function convertLate(waiting: Expense[]): Promise<Expense[]> {
  const unconverted = waiting.filter(lacksRate)
  if (unconverted.length === 0) return waiting
  const session = sessionAtWork()
  const company = companyCurrency()
  // All at once: when the service is down, its silence is waited for once only.
  const rateOf = memoize(getRateOfDay, (...question) => question.join())
  const [{ entities }, ...rates] = await Promise.all([
    listContext(),
    ...unconverted.map(({ currency, date }) => rateOf(currency!, company, date?.slice(0, 10))),
  ])
  session.throwIfAborted()
  const converted = new Map<Expense, Expense>()
  for (const [index, expense] of unconverted.entries()) {
    const found = rates[index]
    if (found && Number(found.rate) > 0) converted.set(expense, convert(expense, found, entities))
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
