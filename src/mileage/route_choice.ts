/*
 * Leads the user from the route field to a route on the expense form. Two features decide between
 * the map, the list of usual routes and a panel that offers a choice, and each option of that
 * choice hides the panel before it goes on. The list is built from the stored routes, and a picked
 * or typed route reaches the form through putRoute.
 */
import { features } from '../core/features'
import { choose } from '../navigation/choice_field'
import { expenseForm } from '../navigation/expense_form'
import { openList } from '../navigation/list_selector'
import { openAboveForm, pageInPage } from '../navigation/panels'
import { getLocalizedString } from '../ui/localization'
import { shortAmount } from '../ui/values/amounts'
import { inputOf } from './amount'
import { getCompanyDistanceUnitTag } from './distance_unit'
import { openGoogleMapsPip } from './map_distance'
import { putRoute } from './route_on_form'
import { allowsTypedRoutes, notInList } from './route_rules'
import { readUsualRoutes } from './usual_routes'

/** Offers the user's routes, the map, or both. */
export async function handleRoutesSelector(): Promise<void> {
  const { USUAL_ROUTES_V2, MAP_KM_FEATURE } = features
  if (!features.hasFeature(USUAL_ROUTES_V2)) openGoogleMapsPip()
  else if (features.hasFeature(MAP_KM_FEATURE)) openAboveForm('usual_routes_feature_selector', routeLabel())
  else await selectUsualRoutes()
}

const routeLabel = () => ({ label: getLocalizedString('lang-route') })

export async function usualRoutesOptionSelected(): Promise<void> {
  await pageInPage('hide')
  await selectUsualRoutes()
}

export async function mapOptionSelected(): Promise<void> {
  await pageInPage('hide')
  openGoogleMapsPip()
}

async function selectUsualRoutes(): Promise<void> {
  // Taken before the wait, so that the check after it concerns the form the routes were asked for
  // and not one opened since.
  const form = expenseForm()
  const routes = await readUsualRoutes()
  // The user may have left the form meanwhile.
  if (!form?.isConnected) return
  const unit = getLocalizedString(getCompanyDistanceUnitTag('short'))
  const items = routes.map((route) => ({
    ...route,
    label: route.name,
    note: `${route.origin} - ${route.destination} / ${shortAmount(route.distance)} ${unit}`,
  }))
  const input = inputOf(form, 'usual_route_id')!
  // Ids are compared as text because a field's value is a string: 7 matches "7".
  openList({
    ...routeLabel(),
    items,
    chosen: items.filter(({ id }) => String(id) === input.value),
    hasSearch: true,
    goWithout: allowsTypedRoutes() ? () => putRoute(form, typedRoute) : undefined,
    // With nothing picked, route is undefined and the field is given no choice.
    choose: ([route]) => (route ? putRoute(form, route) : choose(input)),
  })
}

/** Its user says where it goes, and how far that is. */
const typedRoute = { id: notInList, name: '', origin: '', destination: '', distance: 0 }
