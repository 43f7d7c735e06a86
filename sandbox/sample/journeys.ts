import type { Travel } from '../../src/core/records/travel.ts'
import type { UsualRoute } from '../../src/core/records/usual_route.ts'
import type { VehicleType } from '../../src/core/records/vehicle_type.ts'
import { daysAgo, stamp } from './dates.ts'
import { perEuro } from './rates.ts'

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

const trip = (id: number, code: string, name: string, ago: number, status_id: number, currency?: string) => ({
  id,
  user_id: 101,
  code,
  name,
  status_id,
  created_at: stamp(daysAgo(ago)),
  lines: currency ? [fundsProvision(id * 10, currency, ago)] : [],
})

/** Money changed for the travel: its rate counts for the expenses made there. */
const fundsProvision = (id: number, currency: string, ago: number) => ({
  id,
  type_id: 9,
  currency,
  rate: perEuro[currency],
  rate_datetime: stamp(daysAgo(ago)),
  traveler_ids: [901],
})

export const travels = (): (Travel & { user_id: number })[] => [
  trip(821, 'VJ-0142', 'Bristol: revisión del muelle', 12, 2, 'GBP'),
  trip(822, 'VJ-0137', 'Madrid: concurso de la estación', 33, 2),
  trip(823, 'VJ-0128', 'Guadalajara: feria del agua', 75, 3, 'MXN'),
  trip(824, 'VJ-0150', 'Bilbao: visita de obra', 2, 1),
]
