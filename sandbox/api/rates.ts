/*
 * Answers rate lookups with what `rateBetween` gives for a pair of currencies and a day: today for
 * the on-demand route, the day in the path for the closing one.
 */
import type { Requests } from '../call.ts'
import { dayOf, stamp } from '../sample/dates.ts'
import { currencies, rateBetween } from '../sample/rates.ts'

/** The currency-rates service: somebody else's, so it asks for no token. */
export const rates: Requests = {
  'GET /sandbox/rates/codes': () => ({
    lastUpdate: '2024-01-15 06:00:00',
    codes: Object.fromEntries(currencies().map((currency) => [currency.code, currency])),
  }),
  'GET /sandbox/rates/rate/cache/ondemand/:from': ({ params, query }) =>
    answer(params.from, query.to, dayOf(new Date()), stamp(new Date())),
  'GET /sandbox/rates/rate/cache/close/:from/:day': ({ params, query }) =>
    answer(params.from, query.to, params.day, `${params.day} 17:00:00`),
}

function answer(from = '', to = 'EUR', day = '', date = '') {
  const rate = rateBetween(from, to, day)
  // A rate that isn't finite becomes an error text in an ordinary answer; nothing is thrown.
  if (!Number.isFinite(rate)) return { error: `No rate from ${from} to ${to}` }
  // Keyed by the currency converted from: USD to EUR gives `{ USD: rate }`.
  return { date, source: 'sandbox', rates: { [from]: rate } }
}
