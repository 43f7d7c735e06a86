import { globalConfig } from '../core/config/global'
import { features } from '../core/features'
import type { UsualRoute } from '../core/records/usual_route'
import { choose } from '../navigation/choice_field'
import { openList } from '../navigation/list_selector'
import { openAboveForm, pageInPage } from '../navigation/panels'
import type { Tap } from '../navigation/routes'
import { getLocalizedString } from '../ui/localization'
import { currentPage } from '../ui/page'
import { inputOf, writeDistance } from './amount'
import { getCompanyDistanceUnitTag } from './distance_unit'
import { openMap } from './map_distance'
import { allowsTypedRoutes, canEditDistanceNow, companyRouteOf, notInList } from './route_rules'
import { readUsualRoutes } from './usual_routes'

/** Offers the user's routes, the map, or both. */
export async function handleRoutesSelector(): Promise<void> {
  const { USUAL_ROUTES_V2, MAP_KM_FEATURE } = features
  if (!features.hasFeature(USUAL_ROUTES_V2)) openMap()
  else if (features.hasFeature(MAP_KM_FEATURE)) openAboveForm('usual_routes_feature_selector', {})
  else await selectUsualRoutes()
}
