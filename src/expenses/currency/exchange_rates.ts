import { globalConfig } from '../../core/config/global'
import { getCurrentUser } from '../../core/current_user'
import { logError } from '../../core/logging'
import type { Expense } from '../../core/records/expense'
import type { Travel } from '../../core/records/travel'
import { isRefusal } from '../../core/requests/answers'
import { App } from '../../core/requests/app_requests'
import { withParams } from '../../core/requests/with_params'
import { settingsRepository } from '../../core/settings'
import { dayjs } from '../../ui/dates'
import { getServerUri } from './currencies'

/** How many units of a currency make one of the company's. */
export interface ExchangeRate {
  rate: number | string
  /** The moment that it was good for, as its source writes it. */
  date: string | null
  source: string | null
}

interface RatesAnswer {
  rates?: Record<string, number | null>
  date: string
  source: string
  error?: unknown
}

/** The source of a rate that the company has fixed with the money for a travel. */
export const TRAVEL_LINE_SOURCE = 'internal'

/** The mail robot stores the figure of the receipt as if it were in the company's currency. */
export const isUnconverted = ({ source, currency, rate_amount }: Partial<Expense>, companyCode: string): boolean =>
  source === 'SOURCE_MAIL_ROBOT' && Boolean(currency) && currency !== companyCode && !rate_amount

/** Nothing as long as the service doesn't answer, and null when it knows no rate. */
type Found = ExchangeRate | null | undefined

/** The latest rate on the day itself, else the day's closing rate; today's where the date can't be read. */
export function getRateOfDay(code: string, companyCode: string, date?: string): Promise<Found> {
  const day = dayjs(date || null)
  if (day.isSame(dayjs(), 'day')) return askFor(`ondemand/${code}`, code, companyCode)
  return askFor(`close/${code}/${(day.isValid() ? day : dayjs()).format('YYYY-MM-DD')}`, code, companyCode)
}

async function askFor(path: string, code: string, companyCode: string): Promise<Found> {
  try {
    const url = withParams(`${getServerUri()}/rate/cache/${path}`, { to: companyCode })
    const { rates, date, source, error } = await App.loadExternalAjax<RatesAnswer>('GET', url)
    const rate = rates?.[code]
    if (rate != null) return { rate, date, source }
    logError(new Error(`No rate: ${error}`), 'RATES_NOT_AVAILABLE')
    return rates || error ? null : undefined
  } catch (error) {
    logError(error, 'RATES_NOT_AVAILABLE')
    return isRefusal(error) ? null : undefined
  }
}

/** The rate at which the user was given money for the travel of a report, where the company goes by it. */
export function getRateFromAlternativeSource(
  code: string,
  companyCode: string,
  report?: { travel?: Travel | null } | null,
): ExchangeRate | undefined {
  if (settingsRepository.getSettings('rates_alternative_source') !== 'travel' || code === companyCode) return undefined
  const traveler = getCurrentUser()?.traveler?.id
  const line = report?.travel?.lines?.find(
    ({ currency, type_id, traveler_ids }) =>
      currency === code &&
      type_id === globalConfig.entities.TRAVEL_LINE_FUNDS_PROVISION &&
      traveler !== undefined &&
      traveler_ids?.includes(traveler),
  )
  return line && { rate: line.rate ?? 0, date: line.rate_datetime ?? null, source: TRAVEL_LINE_SOURCE }
}
