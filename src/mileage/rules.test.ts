/*
 * Checks the rules that decide how routes are chosen, when the distance may be typed, and which
 * vehicles are offered at what price. What the rules read from outside, the stored user and the
 * permission, is replaced first; the rest goes in as arguments.
 */
import { expect, test } from 'vitest'
import type { VehicleType } from '../core/records/vehicle_type'
import { type Modules, register } from '../core/registry'
import { saveJSONInLocalStorage } from '../core/storage'
import { canEditUsualRouteKMs, getUsualRoutesMode, type RouteMode } from './route_rules'
import { offeredVehicleTypes, priceOf } from './vehicle_types'

// An object as the setting doesn't count as free routes, so { office: true } with the permission
// gives B where true gives D. Both rows with 48 end in A or B although the setting is true.
test.each<[features: number[], differentRoutes: unknown, mayChangeDistance: number, expected: RouteMode]>([
  [[22], undefined, 0, 'A'],
  [[22], undefined, 1, 'B'],
  [[22], true, 0, 'C'],
  [[47], true, 1, 'D'],
  [[47], { office: true }, 1, 'B'],
  [[47, 48], true, 0, 'A'],
  [[48], true, 1, 'B'],
])('features %j, different routes %j and the permission %i make mode %4$s', (features, different, grant, expected) => {
  const settings = { settings: { app: { usual_routes_different_routes: different } } }
  const company = { id: 11, license: { features: features.map((id) => ({ id })) }, settings }
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [company] }, 'current_user')
  register('userRepository', { currentUserHasPermissionOnAction: () => grant } as unknown as Modules['userRepository'])
  expect(getUsualRoutesMode()).toBe(expected)
})

test('the distance may be typed as the way of choosing routes allows', () => {
  const modes: RouteMode[] = ['A', 'B', 'C', 'D']
  // A stays closed and D open in both lines; B opens only with a company route, C only without
  // one.
  expect(modes.map((mode) => canEditUsualRouteKMs(mode, true))).toEqual([false, true, false, true])
  expect(modes.map((mode) => canEditUsualRouteKMs(mode, false))).toEqual([false, false, true, true])
})

test('a company that has vehicles of its own offers none of its country, and each has its price', () => {
  const country = 'App\\Model\\Country'
  const type = (id: number, more: Partial<VehicleType> = {}): VehicleType => ({
    id,
    name: `${id}`,
    active: true,
    beneficiary_type: country,
    ...more,
  })
  const ids = (types: VehicleType[]) => offeredVehicleTypes(types).map(({ id }) => id)
  const retired = type(3, { beneficiary_type: 'App\\Model\\Company', active: false })
  expect(ids([type(1), type(2, { active: false })])).toEqual([1])
  // The retired type still counts as the company's own, so it hides type 1, and being inactive it
  // isn't offered itself: nothing is left.
  expect(ids([type(1), retired])).toEqual([])
  expect(ids([type(1), retired, { ...retired, id: 4, active: true }])).toEqual([4])

  // 0 and "0.25" are prices and come back unchanged, the text as text. The other three fall back
  // to the user's 0.19; an empty string needs its own check in priceOf, since Number('') is 0.
  saveJSONInLocalStorage({ id: 1, distance_unit_price: 0.19 }, 'current_user')
  expect([0, '0.25', null, '', 'free'].map((unit_price) => priceOf(type(1, { unit_price })))).toEqual([
    0,
    '0.25',
    0.19,
    0.19,
    0.19,
  ])
})
