import type { Expense } from '../../src/core/records/expense.ts'
import type { Person } from '../state.ts'
import { at, daysAgo, stamp } from './dates.ts'
import { destinations } from './journeys.ts'
import * as shops from './merchants.ts'
import { Random } from './random.ts'
import { perEuro } from './rates.ts'

export type Spent = Omit<Expense, '_id' | 'id'>

type Details = Omit<Partial<Expense>, 'currency'> & { currency?: string }
type Draft = Details & { merchant?: shops.Merchant; time: [hours: number, minutes: number] }

const byFuelCard = { payment_method: 'tarjeta-gas', payment_method_id: 3, card_id: null }
const byTransfer = { payment_method: 'transferencia', payment_method_id: 5, card_id: null }
const invoice = { type_id: 1 }

/** What may happen on a working day: how often, what it is for, where, and at what hour. */
const habits: [chance: number, category: number, merchants: shops.Merchant[], hour: number, more?: Details][] = [
  [0.25, 101, shops.breakfasts, 8],
  [0.55, 102, shops.lunches, 14],
  [0.28, 2, shops.carParks, 11],
  [0.16, 3, shops.tolls, 10],
  [0.12, 6, shops.fuel, 19, byFuelCard],
  [0.1, 142, shops.taxis, 17],
  [0.05, 8, shops.stationers, 12, invoice],
  [0.04, 12, shops.couriers, 13],
  [0.03, 10, shops.courses, 10, { ...invoice, ...byTransfer }],
  [0.03, 13, shops.subscriptions, 9, invoice],
  [0.03, 7, shops.rentals, 9, invoice],
  [0.02, 9, shops.phones, 9, invoice],
  [0.02, 144, shops.buses, 18],
]

function workingDay(random: Random): Draft[] {
  const drafts = habits
    .filter(([chance]) => random.chance(chance))
    .map(([, category_id, merchants, hour, more]): Draft => {
      return { category_id, merchant: random.pick(merchants), time: [hour, random.whole(0, 59)], ...more }
    })
  return random.chance(0.4) ? [...drafts, drive(random)] : drafts
}

function drive(random: Random): Draft {
  const [destination, oneWay] = random.pick(destinations)
  return {
    ...{ type_id: 2, category_id: 0, name: `Valencia - ${destination}`, origin: 'Valencia', destination },
    ...{ distance: oneWay * 2, unit_price: 0.26, is_round_trip: true, vehicle_type_id: 801 },
    ...{ amount: money(oneWay * 2 * 0.26), time: [9, random.whole(0, 59)] },
  }
}

/** A day with a night away, now and then abroad. */
function travelDay(random: Random, currency: string | undefined): Draft[] {
  const [food, bed, ride] = shops.abroad[currency ?? ''] ?? []
  const buy = (
    category_id: number,
    here: shops.Merchant[],
    there: shops.Merchant | undefined,
    hour: number,
  ): Draft => ({
    ...{ category_id, merchant: there ?? random.pick(here), time: [hour, random.whole(0, 59)] },
    currency: there && currency,
  })
  const allowance: Draft = { type_id: 4, category_id: 202, amount: 26.67, time: [23, 0] }
  return [
    currency ? buy(143, shops.flights, undefined, 7) : buy(141, shops.trains, undefined, 7),
    buy(142, shops.taxis, ride, 10),
    buy(102, shops.lunches, food, 14),
    buy(103, shops.dinners, food, 21),
    { ...buy(151, shops.hotels, bed, 22), ...invoice },
    currency ? { ...allowance, category_id: 203, amount: 48.08 } : allowance,
  ]
}

/** The expenses of somebody who is often on the road, newest first. */
export function spending(owner: Person, days: number, seed: number): Spent[] {
  const random = new Random(seed)
  const now = stamp(new Date())
  return Array.from({ length: days }, (_, ago) => {
    const day = daysAgo(ago)
    // Two days away every 19; every second time abroad.
    const journey = Math.floor(ago / 19)
    const abroad = journey % 2 === 0 ? ['GBP', 'USD', 'MXN'][(journey / 2) % 3] : undefined
    const away = ago % 19 === 4 || ago % 19 === 5
    const weekend = day.getDay() % 6 === 0
    const drafts = away ? travelDay(random, abroad) : weekend ? [] : workingDay(random)
    return drafts.map((draft) => expense(owner, day, draft, random)).sort((a, b) => (a.date! < b.date! ? 1 : -1))
  })
    .flat()
    .filter((one) => one.date! <= now)
}

const comments = ['Visita de obra', 'Reunión con el cliente', 'Con el equipo de cálculo', 'Entrega de planos']
const countryOf: Record<string, string> = { GBP: 'GB', USD: 'US', MXN: 'MX' }

function expense(owner: Person, day: Date, draft: Draft, random: Random): Spent {
  const { merchant, time, currency = 'EUR', ...details } = draft
  const date = stamp(at(day, ...time))
  const [low, high] = merchant?.price ?? [0, 0]
  const paid = money(low + random.next() ** 2 * (high - low))
  const rate = perEuro[currency] ?? 1
  const foreign = { rate: String(rate), rate_amount: String(paid), rate_datetime: date, rate_source: 'sandbox' }
  const card = random.chance(0.6)
  return {
    ...{ user_id: owner.id, company_id: 11, department_id: owner.departments[0]?.id ?? null, cost_center_id: 301 },
    ...{ type_id: 0, status_id: 1, category_id: 0, date, name: merchant?.name ?? null, cif: merchant?.cif || null },
    country_code: countryOf[currency] ?? 'ES',
    ticket_num: merchant ? String(random.whole(10_000, 99_999)) : null,
    comments: random.chance(0.3) ? random.pick(comments) : null,
    ...{ amount: money(paid / rate), currency, ...(currency === 'EUR' ? {} : foreign) },
    tax_model_id: merchant?.tax ? 1 : null,
    taxes: merchant?.tax ? [{ p: merchant.tax, b: money(paid / (1 + merchant.tax / 100)) }] : [],
    ...(card
      ? { payment_method: 'tarjeta', payment_method_id: 2 }
      : { payment_method: 'efectivo', payment_method_id: 1 }),
    card_id: card && owner.id === 101 ? 401 : null,
    ...{ conciliation_status: 0, report_id: null, travel_id: null, custom_fields: {}, attachments: [], alerts: [] },
    ...{ source: 'SOURCE_APP', locked_for_edit: false, locked_for_delete: false, created_at: date, deleted_at: null },
    ...details,
  }
}

export const money = (value: number) => Math.round(value * 100) / 100
