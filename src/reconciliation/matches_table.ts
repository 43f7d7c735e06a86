import { globalConfig } from '../core/config/global'
import type { Comparison } from '../core/records/reconciliation'
import { dayjs, inOwnForm } from '../ui/dates'
import { largeAmount, smallAmount } from '../ui/values/amounts'
import type { Amount } from '../ui/values/numbers'
import { getIconFromMatchesDataTable, getStatusFromMatchesDataTable } from './differences'

const { defaultCurrency, defaultCurrencySymbol } = globalConfig.rates

/** What was paid, where that was in another currency than the one that it is kept in. */
const paidIn = (currency: string | null | undefined, kept: string, amount: Amount) =>
  currency && currency !== kept && Number(amount) ? smallAmount(amount, 2, currency) : ''

const dayOf = (date: unknown): string => (date ? dayjs(String(date)).format(inOwnForm('DD MMM')) : '')

/** The comparison as a table: a column for each field that the user sees, a row for each movement and each expense. */
export function getMatchesDataTable({ diffs, movements, expenses }: Comparison) {
  const { amount, date, card_id } = diffs
  const labels = { amount: 'lang-amount', date: 'lang-date', card_id: 'lang-payment-method-credit-card' }
  const header = (['amount', 'date', 'card_id'] as const).map((key) => ({
    label: labels[key],
    status: getStatusFromMatchesDataTable(diffs[key]),
    ...getIconFromMatchesDataTable(diffs[key]),
  }))
  const columns = (side: 'movements' | 'expenses', place: number, paid: string) => [
    { ...header[0], value: largeAmount(amount[side][place] as Amount, 2, defaultCurrencySymbol), paid },
    { ...header[1], value: dayOf(date[side][place]) },
    { ...header[2], value: card_id[side][place] },
  ]
  return {
    header,
    body: [
      ...movements.map(({ description, currency_code, currency_conversion: as }, place) => ({
        initial: 'lang-movement-initial',
        place,
        description,
        columns: columns('movements', place, paidIn(as?.original_currency_code, currency_code, as?.original_amount)),
      })),
      ...expenses.map(({ name, currency, rate_amount }, place) => ({
        initial: 'lang-expense-initial',
        place,
        description: name,
        columns: columns('expenses', place, paidIn(currency, defaultCurrency, rate_amount)),
      })),
    ],
  }
}
