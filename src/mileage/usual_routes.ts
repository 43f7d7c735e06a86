/*
 * Downloads the current user's usual routes and reads them back, under one file name for both.
 */
import type { UsualRoute } from '../core/records/usual_route'
import { modules } from '../core/registry'
import { downloadOwnList, readOwnList } from './own_list'

const fileName = 'usual-routes'

export function downloadUsualRoutes(): Promise<UsualRoute[]> {
  const byUser = modules.userController.getCurrentUserId()
  return downloadOwnList(fileName, 'usualRoutes', { byUser }, 'DOWNLOADING_USUAL_ROUTES_ERRROR')
}

/** Those in use, by name. */
export async function readUsualRoutes(): Promise<UsualRoute[]> {
  const routes = await readOwnList<UsualRoute>(fileName, 'READING USUAL_ROUTES')
  // The filter makes a new array, so sorting in place leaves the list that was read as it was.
  return routes.filter(({ active }) => active).sort((one, other) => one.name.localeCompare(other.name))
}
