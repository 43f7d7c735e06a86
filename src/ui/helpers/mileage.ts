import { features } from '../../core/features'
import type { Expense } from '../../core/records/expense'
import { settingsRepository } from '../../core/settings'
import type { Helpers } from '../templates'

/** How the company wants routes chosen: "A" and "B" by the older lists, "C" and "D" by the newer ones. */
type RouteMode = 'A' | 'B' | 'C' | 'D'

const { FEATURE_USUAL_ROUTES, USUAL_ROUTES_V2, MAP_KM_FEATURE } = features
const hasNewerRoutes = () => features.hasFeature(USUAL_ROUTES_V2) || features.hasFeature(MAP_KM_FEATURE)
const hasOlderRoutes = () => features.hasFeature(FEATURE_USUAL_ROUTES)
const allowsOwnRoutes = () => settingsRepository.getSettings('usual_routes_different_routes')
const isNewerMode = (mode: RouteMode) => mode === 'C' || mode === 'D'

export const mileageHelpers: Helpers = {
  usualRoutesShowMode: (mode: RouteMode, isOldExpense: unknown) => (isOldExpense || isNewerMode(mode) ? 'CD' : 'AB'),
}

export const mileageConditions: Helpers = {
  isRouteMandatory: (mode: RouteMode, isOldExpense: unknown) => mode === 'C' || (mode === 'A' && !isOldExpense),
  hasUsualRouteSelected: ({ custom_fields, usual_route_id }: Expense) => custom_fields?.__trayecto || usual_route_id,
  /** Written before the company had a list of routes. */
  isOldKMAndNowNeedsUsualRoute: ({ name, custom_fields }: Expense, mode: RouteMode) =>
    Boolean(name) && !custom_fields?.__trayecto && !isNewerMode(mode),
  hasUsualRoutesOrMapsFeature: () => hasOlderRoutes() || hasNewerRoutes(),
  showOldUsualRoute: () => hasOlderRoutes() && !hasNewerRoutes(),
  canEditNewUsualRoute: allowsOwnRoutes,
  showAddManualUsualRouteButton: (fieldKey: string) => allowsOwnRoutes() && fieldKey === 'usual_route_id',
}
