import type { Expense } from '../../src/core/records/expense.ts'
import { at, daysAgo, stamp } from './dates.ts'
import * as shops from './merchants.ts'
import { Random } from './random.ts'
import { perEuro } from './rates.ts'

type Details = Omit<Partial<Expense>, 'currency'> & { currency?: string }
type Draft = Details & { merchant?: shops.Merchant; time: [number, number] }

/** What a person on the road spends on one working day. */
function workingDay(random: Random): Draft[] {
  const drafts: Draft[] = []
  const buy = (category_id: number, merchants: shops.Merchant[], hour: number, more: Details = {}) =>
    drafts.push({ category_id, merchant: random.pick(merchants), time: [hour, random.whole(0, 59)], ...more })

  if (random.chance(0.25)) buy(101, shops.breakfasts, 8)
  if (random.chance(0.55)) buy(102, shops.lunches, 14)
  if (random.chance(0.45)) {
    drafts.push({ ...drive(random), time: [9, random.whole(0, 59)] })
    if (random.chance(0.6)) buy(2, shops.carParks, 11)
    if (random.chance(0.35)) buy(3, shops.tolls, 10)
  }
  if (random.chance(0.12)) buy(6, shops.fuel, 19, { payment_method: 'tarjeta-gas', payment_method_id: 3 })
  if (random.chance(0.1)) buy(142, shops.taxis, 17)
  if (random.chance(0.05)) buy(8, shops.stationers, 12, { type_id: 1 })
  if (random.chance(0.03))
    buy(10, shops.courses, 10, { type_id: 1, payment_method: 'transferencia', payment_method_id: 5 })
  if (random.chance(0.04)) buy(12, shops.couriers, 13)
  if (random.chance(0.03)) buy(13, shops.subscriptions, 9, { type_id: 1 })
  if (random.chance(0.02)) buy(9, shops.phones, 9, { type_id: 1 })
  return drafts
}

/** A night away, now and then abroad. */
function travelDay(random: Random, currency: string | undefined): Draft[] {
  const [food, bed, ride] = shops.abroad[currency ?? ''] ?? []
  const buy = (
    category_id: number,
    here: shops.Merchant[],
    there: shops.Merchant | undefined,
    hour: number,
  ): Draft => ({
    category_id,
    merchant: there ?? random.pick(here),
    currency: there && currency,
    time: [hour, random.whole(0, 59)],
  })
  return [
    currency ? buy(143, shops.flights, undefined, 7) : buy(141, shops.trains, undefined, 7),
    buy(142, shops.taxis, ride, 10),
    buy(102, shops.lunches, food, 14),
    buy(103, shops.dinners, food, 21),
    { ...buy(151, shops.hotels, bed, 22), type_id: 1 },
    { type_id: 4, category_id: currency ? 203 : 202, amount: currency ? 48.08 : 26.67, time: [23, 0] },
  ]
}

const trips: [string, string, number][] = [
  ['Valencia', 'Castellón de la Plana', 74],
  ['Valencia', 'Sagunto', 29.5],
  ['Valencia', 'Gandía', 68],
  ['Valencia', 'Alcoy', 105],
  ['Valencia', 'Requena', 70.5],
]

function drive(random: Random): Details {
  const [origin, destination, oneWay] = random.pick(trips)
  const distance = oneWay * 2
  return {
    type_id: 2,
    category_id: 0,
    name: `${origin} - ${destination}`,
    origin,
    destination,
    distance,
    unit_price: 0.26,
    is_round_trip: true,
    vehicle_type_id: 801,
    amount: money(distance * 0.26),
  }
}

export const money = (value: number) => Math.round(value * 100) / 100

const comments = ['Visita de obra', 'Reunión con el cliente', 'Con el equipo de cálculo', 'Entrega de planos', '']

/** The expenses of one person, newest first: what somebody spends who is often on the road. */
export function spending(user_id: number, days: number, seed: number): Omit<Expense, '_id' | 'id'>[] {
  const random = new Random(seed)
  const found: Omit<Expense, '_id' | 'id'>[] = []
  for (let ago = 0; ago < days; ago += 1) {
    const day = daysAgo(ago)
    const weekend = day.getDay() === 0 || day.getDay() === 6
    const currency = ['GBP', 'USD', 'MXN'][Math.floor(ago / 19) % 6]
    const travels = ago % 19 === 4 || ago % 19 === 5
    const drafts = travels ? travelDay(random, currency) : weekend ? [] : workingDay(random)
    for (const draft of drafts.reverse()) found.push(expense(user_id, day, draft, random))
  }
  return found.filter((one) => one.date! <= stamp(new Date()))
}

function expense(user_id: number, day: Date, draft: Draft, random: Random): Omit<Expense, '_id' | 'id'> {
  const { merchant, time, currency = 'EUR', ...details } = draft
  const date = stamp(at(day, ...time))
  const [low, high] = merchant?.price ?? [0, 0]
  const paid = money(low + random.next() ** 2 * (high - low))
  const rate = perEuro[currency] ?? 1
  const byCard = random.chance(0.6)
  return {
    user_id,
    company_id: 11,
    department_id: 21,
    cost_center_id: 301,
    type_id: 0,
    status_id: 1,
    category_id: 0,
    date,
    name: merchant?.name ?? null,
    cif: merchant?.cif || null,
    country_code: { GBP: 'GB', USD: 'US', MXN: 'MX' }[currency] ?? 'ES',
    ticket_num: merchant ? String(random.whole(10_000, 99_999)) : null,
    comments: random.chance(0.3) ? random.pick(comments) : null,
    amount: money(paid / rate),
    currency,
    ...(currency === 'EUR'
      ? {}
      : { rate: String(rate), rate_amount: String(paid), rate_datetime: date, rate_source: 'sandbox' }),
    tax_model_id: merchant?.tax ? 1 : null,
    taxes: merchant?.tax ? [{ p: merchant.tax, b: money(paid / (1 + merchant.tax / 100)) }] : [],
    payment_method: byCard ? 'tarjeta' : 'efectivo',
    payment_method_id: byCard ? 2 : 1,
    card_id: byCard && user_id === 101 ? 401 : null,
    conciliation_status: 0,
    report_id: null,
    travel_id: null,
    custom_fields: {},
    attachments: [],
    alerts: [],
    source: 'SOURCE_APP',
    locked_for_edit: false,
    locked_for_delete: false,
    created_at: date,
    deleted_at: null,
    ...details,
  }
}
