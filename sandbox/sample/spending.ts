import type { Expense } from '../../src/core/records/expense.ts'
import type { Person } from '../state.ts'
import { worthOf } from './categories.ts'
import { placeIn } from './companies.ts'
import { at, dayOf, daysAgo, stamp } from './dates.ts'
import { type Home, homes } from './homes.ts'
import * as shops from './merchants.ts'
import { Random } from './random.ts'
import { rateBetween } from './rates.ts'

interface Draft {
  time: [hours: number, minutes: number]
  merchant?: shops.Merchant
  currency?: string
  country?: string
  /** What differs from a receipt. */
  details?: Partial<Expense>
}

function workingDay(random: Random, home: Home): Draft[] {
  const drafts = home.habits
    .filter(([chance]) => random.chance(chance))
    .map(
      ([, category_id, merchants, hour, details]): Draft => ({
        time: [hour, random.whole(0, 59)],
        merchant: random.pick(merchants),
        details: { category_id, ...details },
      }),
    )
  return random.chance(0.4) ? [...drafts, drive(random, home)] : drafts
}

function drive(random: Random, { base, destinations }: Home): Draft {
  const [destination, oneWay] = random.pick(destinations)
  const details = {
    type_id: 2,
    category_id: 0,
    name: `${base} - ${destination}`,
    origin: base,
    destination,
    distance: oneWay * 2,
    unit_price: 0.26,
    is_round_trip: true,
    vehicle_type_id: 801,
    amount: money(oneWay * 2 * 0.26),
  }
  return { time: [9, random.whole(0, 59)], details }
}

const abroad = [
  { currency: 'GBP', country: 'GB', ...shops.british },
  { currency: 'USD', country: 'US', ...shops.american },
  { currency: 'MXN', country: 'MX', ...shops.mexican },
]

/** A day with a night away from Valencia, at home or abroad. */
function travelDay(random: Random, there: (typeof abroad)[number] | undefined): Draft[] {
  const buy = (hour: number, category_id: number, merchants: shops.Merchant[], type_id = 0): Draft => ({
    time: [hour, random.whole(0, 59)],
    merchant: random.pick(merchants),
    details: { category_id, type_id },
  })
  const spent = [
    buy(10, 142, there?.taxis ?? shops.taxis),
    buy(14, 102, there?.meals ?? shops.lunches),
    buy(21, 103, there?.meals ?? shops.dinners),
    buy(22, 151, there?.hotels ?? shops.hotels, 1),
  ].map((draft) => ({ ...draft, currency: there?.currency, country: there?.country }))
  return [
    there ? buy(7, 143, shops.flights) : buy(7, 141, shops.trains),
    ...spent,
    { time: [23, 0], details: { type_id: 4, category_id: there ? 203 : 202 } },
  ]
}

/**
 * The expenses of somebody who is often on the road, newest first; without ids yet. They end yesterday
 * at the latest, so that the sample stays the same all day.
 */
export function spending(owner: Person, days: number, seed: number, company_id = owner.companies[0]!.id): Expense[] {
  const random = new Random(seed)
  const home = homes[company_id]!
  const place = placeIn(owner, company_id)
  return Array.from({ length: days }, (_, index) => {
    const ago = index + 1
    const day = daysAgo(ago)
    const weekend = day.getDay() % 6 === 0
    // Two days away every 19, each second time abroad; not everybody at once.
    const turn = ago + ((seed - 1) % 19)
    const away = home.country === 'ES' && (turn % 19 === 4 || turn % 19 === 5)
    const journey = Math.floor(turn / 19)
    const there = journey % 2 === 0 ? abroad[(journey / 2) % abroad.length] : undefined
    const drafts = away ? travelDay(random, there) : weekend ? [] : workingDay(random, home)
    return drafts
      .map((draft) => ({ ...expense(owner, company_id, day, draft, random), ...place }))
      .sort((a, b) => (a.date! < b.date! ? 1 : -1))
  }).flat()
}

const comments = ['Visita de obra', 'Reunión con el cliente', 'Con el equipo de cálculo', 'Entrega de planos']

function expense(owner: Person, company_id: number, day: Date, draft: Draft, random: Random): Expense {
  const home = homes[company_id]!
  const { merchant, time, currency = home.currency, country = home.country, details } = draft
  const date = stamp(at(day, ...time))
  const [low, high] = merchant?.price ?? [0, 0]
  const paid = money(low + random.next() ** 2 * (high - low))
  const rate = rateBetween(currency, home.currency, dayOf(day))
  const amount = money(paid / rate)
  const converted = { rate: String(rate), rate_amount: String(paid), rate_datetime: date, rate_source: 'sandbox' }
  const card = random.chance(0.6)
  const receipt: Expense = {
    _id: '',
    id: '',
    user_id: owner.id,
    company_id,
    type_id: 0,
    status_id: 1,
    category_id: 0,
    date,
    name: merchant?.name ?? null,
    cif: merchant?.cif || null,
    country_code: country,
    ticket_num: merchant ? String(random.whole(10_000, 99_999)) : null,
    comments: random.chance(0.3) ? random.pick(comments) : null,
    amount,
    currency,
    tax_model_id: merchant?.tax ? home.tax_model_id : null,
    taxes: merchant?.tax ? [{ p: merchant.tax, b: money(amount / (1 + merchant.tax / 100)) }] : [],
    payment_method: card ? 'tarjeta' : 'efectivo',
    payment_method_id: card ? 2 : 1,
    card_id: card && owner.id === 101 ? 401 : null,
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
  }
  Object.assign(receipt, currency === home.currency ? {} : converted, details)
  // Nobody pays for a drive or an allowance.
  if (!merchant) Object.assign(receipt, { payment_method: 'efectivo', payment_method_id: 1, card_id: null })
  if (receipt.type_id === 4) {
    const { allowance_tariff_id } = owner.companies.find((link) => link.id === company_id)!
    receipt.amount = worthOf(Number(receipt.category_id), allowance_tariff_id)
  }
  return receipt
}

export const money = (value: number) => Math.round(value * 100) / 100
