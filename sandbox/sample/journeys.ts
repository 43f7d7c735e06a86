/*
 * Holds the journeys of the sample: vehicles, usual routes, and business travels with the money
 * changed for them. `destinations` is the source for the routes, and `trips` for the travels. Ids
 * are computed from positions, and `withRoutes` repeats the sum made in `usualRoutes` to link an
 * expense to its route. Dates count back from today, so the sample does not age.
 */
import type { Expense } from '../../src/core/records/expense.ts'
import type { ExternalListItem } from '../../src/core/records/field.ts'
import type { Travel } from '../../src/core/records/travel.ts'
import type { UsualRoute } from '../../src/core/records/usual_route.ts'
import type { VehicleType } from '../../src/core/records/vehicle_type.ts'
import { dayOf, daysAgo, stamp } from './dates.ts'
import { perEuro } from './rates.ts'

/**
 * The van is kept but inactive. The motorcycle's 0.106 needs the three decimals that the mileage
 * form allows for `unit_price`.
 */
export const vehicleTypes = (): VehicleType[] => [
  { id: 801, code: 'TUR', name: 'Turismo', unit_price: 0.26, active: true, beneficiary_type: 'App\\Model\\Country' },
  {
    id: 802,
    code: 'MOT',
    name: 'Motocicleta',
    unit_price: 0.106,
    active: true,
    beneficiary_type: 'App\\Model\\Country',
  },
  {
    id: 803,
    code: 'ELE',
    name: 'Eléctrico de empresa',
    unit_price: 0.09,
    active: true,
    beneficiary_type: 'App\\Model\\Company',
  },
  { id: 804, code: 'FUR', name: 'Furgoneta', unit_price: 0.31, active: false, beneficiary_type: 'App\\Model\\Company' },
]

/** From the office, one way. */
export const destinations: [name: string, distance: number][] = [
  ['Castellón de la Plana', 74],
  ['Sagunto', 29.5],
  ['Gandía', 68],
  ['Alcoy', 105],
  ['Requena', 70.5],
]

/**
 * Ids run from 851 to 855 in the order of `destinations`, and creation dates from 300 to 220 days
 * ago in steps of 20. `withRoutes` counts from the same 851; change both together.
 */
export const usualRoutes = (user_id: number): (UsualRoute & { user_id: number })[] =>
  destinations.map(([destination, distance], index) => ({
    id: 851 + index,
    user_id,
    name: `Oficina - ${destination}`,
    origin: 'Valencia',
    destination,
    distance,
    active: destination !== 'Requena',
    created_at: stamp(daysAgo(300 - index * 20)),
  }))

/** Harbour & Finch still keeps its routes as a list of the company; the values are miles. */
export const companyRoutes = (): ExternalListItem[] =>
  Object.entries({ Bath: '12.5', Cardiff: '44', Gloucester: '35.5' }).map(([place, value], index) => ({
    id: 781 + index,
    field: '__trayecto',
    label: `Bristol - ${place}`,
    value,
    active: true,
    created_at: stamp(daysAgo(500 - index)),
    company_id: 12,
  }))

/** Gives the mileage expenses of people with usual routes one of these. */
export function withRoutes(expenses: Expense[]): void {
  for (const expense of expenses.filter((one) => one.type_id === 2)) {
    // Compares exact names: Gandía is at index 2 and gives "853". The destination of a mileage
    // expense must be in the list, as a miss is -1 and would give "850", which no route has.
    const route = destinations.findIndex(([name]) => name === expense.destination)
    expense.usual_route_id = String(851 + route)
  }
}

/** A business travel of the first employee; `ago` says when it began. */
export interface Trip {
  id: number
  code: string
  name: string
  status_id: number
  /**
   * In days before today; a negative number lies in the future.
   */
  ago: number
  /**
   * When absent, the travel gets no line of changed money.
   */
  currency?: string
  advance?: number
}

/** Two days each; the last one is still to come. */
export const trips: Trip[] = [
  { id: 821, code: 'VJ-0142', name: 'Bristol: revisión del muelle', status_id: 2, ago: 5, currency: 'GBP', advance: 1 },
  { id: 822, code: 'VJ-0137', name: 'Madrid: concurso de la estación', status_id: 2, ago: 24 },
  { id: 825, code: 'VJ-0133', name: 'Chicago: congreso de puentes', status_id: 3, ago: 43, currency: 'USD' },
  { id: 823, code: 'VJ-0128', name: 'Guadalajara: feria del agua', status_id: 3, ago: 81, currency: 'MXN' },
  { id: 824, code: 'VJ-0150', name: 'Bilbao: visita de obra', status_id: 1, ago: -6 },
]

/**
 * First and second day. With `ago` 5 these are five and four days ago; with -6 they are six and
 * seven days ahead.
 */
export const tripDays = ({ ago }: Trip) => [dayOf(daysAgo(ago)), dayOf(daysAgo(ago - 1))]

/** Money changed for the travel: its rate counts for the expenses made there. */
const fundsProvision = (id: number, currency: string, ago: number) => ({
  id,
  type_id: 9,
  currency,
  rate: perEuro[currency],
  rate_datetime: stamp(daysAgo(ago)),
  traveler_ids: [901],
})

export const travels = (): (Travel & { user_id: number })[] =>
  trips.map(({ id, code, name, status_id, ago, currency }) => ({
    id,
    user_id: 101,
    code,
    name,
    status_id,
    created_at: stamp(daysAgo(ago + 9)),
    lines: currency ? [fundsProvision(id * 10, currency, ago + 1)] : [],
  }))
