import { features } from '../core/features'
import type { DefaultField, FieldPermission } from '../core/records/field'
import { modules } from '../core/registry'
import { getCurrentLanguage, getLocalizedString } from '../ui/localization'
import { amountSockets } from '../ui/values/amounts'
import { decimalsOf } from '../ui/values/money'
import { fillDecimals } from '../ui/values/numbers'
import { getCompanyDistanceUnitTag } from './distance_unit'
import {
  allowsTypedRoutes,
  canEditUsualRouteKMs,
  companyRouteOf,
  getUsualRoutesMode,
  hasCompanyRoutes,
  hasOwnRoutes,
  isFromBeforeRoutes,
  isRouteMandatory,
  notInList,
} from './route_rules'
import { findVehicleType, getVehicleName } from './vehicle_types'

type FormData = ReturnType<typeof modules.expenseController.beginForm>

const usualPrice = 0.19
const names = ['distance', 'unit_price', 'amount', 'name', 'is_round_trip', 'usual_route_id']

/** What the form of a mileage expense shows beside what all expenses have. */
export function mileageFields(data: FormData) {
  const { ticket } = data
  const currency = ticket.currency ?? data.company_currency
  const field = (name: string) => ({ name, ...modules.expenseController.formField(data, name) })
  const [distance, price, amount, name, roundTrip, route] = names.map(field)
  const unit = getLocalizedString(getCompanyDistanceUnitTag('short', ticket.company_id))
  const hasPrice = ticket.unit_price !== undefined && !Number.isNaN(Number(ticket.unit_price))
  const companyRoute = hasCompanyRoutes() && name!.isShown && companyRouteField(data, name!)
  const ownRoute = hasOwnRoutes() && route!.isShown && routeField(data, route!, name!)
  // Without a route to choose, nothing else would fill the distance.
  const isFixed =
    Boolean(companyRoute || ownRoute) &&
    !canEditUsualRouteKMs(getUsualRoutesMode(), companyRouteOf(ticket) !== undefined)
  return {
    distance: {
      ...numberField(distance!, ticket.distance),
      label: getCompanyDistanceUnitTag('distance', ticket.company_id),
      isRequired: true,
      isFixed,
    },
    price: {
      ...numberField({ decimals: 3, ...price! }, hasPrice ? ticket.unit_price : usualPrice),
      label: 'lang-unit-price',
      unit: `${amountSockets.getCurrencySymbolOrCode(currency)}/${unit}`,
      isRequired: price!.isShown,
    },
    amount: {
      ...numberField({ ...amount!, currency }, ticket.amount),
      label: 'lang-amount',
      isRequired: amount!.isMandatory,
    },
    roundTrip: features.hasFeature(features.ROUNDTRIP_FEATURE) && roundTrip!.isShown && roundTrip,
    name: !hasCompanyRoutes() && !hasOwnRoutes() && name,
    companyRoute,
    route: ownRoute,
  }
}

/** All that is stored is shown: a save without a change mustn't cut it. */
const numberField = <Field extends DefaultField & { currency?: string }>(field: Field, stored: unknown) => ({
  ...field,
  value: stored == null || stored === '' ? '' : fillDecimals(stored as number, decimalsOf(field), true),
})

type Field = { name: string } & ReturnType<typeof modules.expenseController.formField>

/** The company's list of routes, where it has one for everybody, and the name of one that isn't in it. */
function companyRouteField({ ticket }: FormData, name: Field) {
  const mode = getUsualRoutesMode()
  const isOld = isFromBeforeRoutes(ticket, mode)
  const hasName = isOld || mode === 'C' || mode === 'D'
  const label = getLocalizedString(hasName ? 'lang-usual-routes-option' : 'lang-route')
  // Where a route may be typed, that is asked for, and none of the list.
  const permissions: FieldPermission[] = [
    { role_id: 0, company_id: 0, show: true, edit: !name.isLocked, mandatory: isRouteMandatory(mode) && !hasName },
  ]
  return {
    name: {
      ...name,
      isShown: hasName && !companyRouteOf(ticket),
      isLocked: name.isLocked || isOld,
      // The name of a route of the list comes with it: nobody can fill that in.
      isMandatory: hasName && (name.isMandatory || (isRouteMandatory(mode) && !companyRouteOf(ticket))),
    },
    list: {
      key: '__trayecto',
      field_type: 'external_list',
      label: { [getCurrentLanguage()]: label },
      search: true,
      unit: getLocalizedString(getCompanyDistanceUnitTag('short', ticket.company_id)),
      permissions,
      isShown: true,
      isLocked: name.isLocked,
      isCustomField: true,
      data: ticket,
      stateful: false,
    },
  }
}

/** One of the user's own routes, one from the map, or one that was typed. */
function routeField({ ticket }: FormData, route: Field, name: Field) {
  const { usual_route_id, origin, destination } = ticket
  const hasRoute = Boolean(usual_route_id || (origin && destination))
  const areEndsMandatory = isRouteMandatory(getUsualRoutesMode()) || name.isMandatory || route.isMandatory
  return {
    ...route,
    id: usual_route_id || (hasRoute ? notInList : ''),
    text: hasRoute ? ticket.name || [origin, destination].filter(Boolean).join(' - ') : '',
    hasRoute,
    areEndsLocked: !allowsTypedRoutes() || name.isLocked,
    areEndsMandatory,
    areEndsRequired: hasRoute && areEndsMandatory,
  }
}

/** The vehicle as a field. One that the company has taken off its list stays with the expenses that have it. */
export function vehicleField({ ticket }: FormData) {
  const vehicle = findVehicleType(ticket.vehicle_type_id)
  return { id: ticket.vehicle_type_id, text: vehicle && getVehicleName(vehicle) }
}
