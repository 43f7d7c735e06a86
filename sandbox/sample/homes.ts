/*
 * Describes, per company, the settings and spending habits from which sample expenses can be made.
 * `homes` is looked up by company id, and each home joins its country data with a list of habits
 * whose merchants come from merchants.ts. Companies 11 and 14 share one and the same habits array,
 * so changing it in place for one changes it for the other.
 */
import type { Expense } from '../../src/core/records/expense.ts'
import { destinations } from './journeys.ts'
import * as shops from './merchants.ts'

/** What may happen on a working day: how often, what it is for, where, and at what hour. */
type Habit = [chance: number, category: number, merchants: shops.Merchant[], hour: number, details?: Partial<Expense>]

/** How the people of a company live. */
export interface Home {
  country: string
  currency: string
  /**
   * Null for the British company; the two Spanish ones share model 1.
   */
  tax_model_id: number | null
  /** What their monthly reports are called. */
  report: string
  language: string
  habits: Habit[]
  base: string
  /**
   * Measured from `base`. For company 12 the figures repeat those of `companyRoutes` in
   * journeys.ts, which are miles.
   */
  destinations: [name: string, distance: number][]
}

const invoice = { type_id: 1 }
/**
 * Like the transfer below, it gives the method both as text and as id, which must agree, and sets
 * `card_id` to null because no card of the person is involved.
 */
const byFuelCard = { payment_method: 'tarjeta-gas', payment_method_id: 3, card_id: null }
const byTransfer = { payment_method: 'transferencia', payment_method_id: 5, card_id: null }

/**
 * The chances add up to 1.68, so they are not shares of a single choice: each stands for itself,
 * and one day can bring several expenses.
 */
const spanishHabits: Habit[] = [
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

/**
 * The parameter has the shape of `french`, which `british` shares; `american` and `mexican` have
 * no trains and would not fit. Meals serve twice, at 13 and at 20, under different categories.
 */
const habitsAt = ({ meals, taxis, trains, hotels }: typeof shops.french): Habit[] => [
  [0.5, 102, meals, 13],
  [0.15, 103, meals, 20],
  [0.2, 142, taxis, 9],
  [0.15, 141, trains, 7],
  [0.06, 151, hotels, 22, invoice],
]

/** By company. */
export const homes: Record<number, Home> = {
  11: {
    country: 'ES',
    currency: 'EUR',
    tax_model_id: 1,
    report: 'Gastos de',
    language: 'es',
    habits: spanishHabits,
    base: 'Valencia',
    destinations,
  },
  14: {
    country: 'ES',
    currency: 'EUR',
    tax_model_id: 1,
    report: 'Obras de',
    language: 'es',
    habits: spanishHabits,
    base: 'Bilbao',
    destinations: [
      ['Vitoria-Gasteiz', 64],
      ['Donostia', 101],
    ],
  },
  12: {
    country: 'GB',
    currency: 'GBP',
    tax_model_id: null,
    report: 'Expenses,',
    language: 'en',
    habits: habitsAt(shops.british),
    base: 'Bristol',
    destinations: [
      ['Bath', 12.5],
      ['Cardiff', 44],
    ],
  },
  13: {
    country: 'FR',
    currency: 'EUR',
    tax_model_id: 3,
    report: 'Frais de',
    language: 'fr',
    habits: habitsAt(shops.french),
    base: 'Lyon',
    destinations: [
      ['Vienne', 33],
      ['Villefranche-sur-Saône', 35.5],
    ],
  },
}
