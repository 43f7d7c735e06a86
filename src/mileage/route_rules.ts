import { attempt, isObject } from 'lodash-es'
import { features } from '../core/features'
import type { Expense } from '../core/records/expense'
import type { ExternalListItem } from '../core/records/field'
import { modules } from '../core/registry'
import { settingsRepository } from '../core/settings'

/**
 * How a company wants routes given. "A": one of its list, whose distance stays. "B": none has to be. "C": one of its list
 * or one of the user's own. "D": whatever the user likes.
 */
export type RouteMode = 'A' | 'B' | 'C' | 'D'

const { FEATURE_USUAL_ROUTES, USUAL_ROUTES_V2, MAP_KM_FEATURE } = features

/** What the form holds in place of an id, for a route from the map or one that was typed. */
export const notInList = '-1'

/** The user's own routes and the map; before them a company had one list for everybody. */
export const hasOwnRoutes = (): boolean => features.hasFeature(USUAL_ROUTES_V2) || features.hasFeature(MAP_KM_FEATURE)
export const hasCompanyRoutes = (): boolean => features.hasFeature(FEATURE_USUAL_ROUTES) && !hasOwnRoutes()

const differentRoutes = () => settingsRepository.getSettings('usual_routes_different_routes')
/** Whether the user may type a route that is in no list. */
export const allowsTypedRoutes = (): boolean => Boolean(differentRoutes())
const mayChangeDistance = () =>
  Boolean(modules.userRepository.currentUserHasPermissionOnAction('usual_routes_modify_km'))

export function getUsualRoutesMode(): RouteMode {
  const setting = differentRoutes()
  const areRoutesFree = !features.hasFeature(MAP_KM_FEATURE) && Boolean(setting) && !isObject(setting)
  if (areRoutesFree) return mayChangeDistance() ? 'D' : 'C'
  return mayChangeDistance() ? 'B' : 'A'
}

/** The route of the company's list that an expense holds. */
export function companyRouteOf({ custom_fields }: Partial<Expense>): ExternalListItem | undefined {
  const value = custom_fields?.__trayecto
  const routes: unknown = typeof value === 'string' ? attempt(JSON.parse, value) : value
  return Array.isArray(routes) ? routes[0] : undefined
}

/** Written before the company had a list of routes. */
export const isFromBeforeRoutes = (expense: Partial<Expense>, mode: RouteMode): boolean =>
  Boolean(expense.name) && !companyRouteOf(expense) && (mode === 'A' || mode === 'B')

export const isRouteMandatory = (mode: RouteMode): boolean => mode === 'A' || mode === 'C'

/** Whether the distance may be typed when a form opens. */
export function canEditUsualRouteKMs(mode: RouteMode, hasCompanyRoute: boolean): boolean {
  if (mode === 'B') return hasCompanyRoute
  return mode === 'D' || (mode === 'C' && !hasCompanyRoute)
}

/** Whether the distance may be typed once a route has been chosen or taken away; nothing where that changes nothing. */
export function canEditDistanceNow(hasCompanyRoute: boolean): boolean | undefined {
  if (allowsTypedRoutes()) return !hasCompanyRoute || mayChangeDistance()
  return mayChangeDistance() ? hasCompanyRoute : undefined
}
