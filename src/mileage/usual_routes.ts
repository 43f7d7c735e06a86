import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import type { UsualRoute } from '../core/records/usual_route'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'

const fileName = 'usual-routes'

/** Replaces the stored routes by the user's, the newest first; a failure leaves the old ones in use. */
export async function downloadUsualRoutes(): Promise<UsualRoute[]> {
  const byUser = modules.userController.getCurrentUserId()
  const path = withParams(apiPath('usualRoutes'), { paginate: false, byUser })
  try {
    const answer = await apiProvider.sendRequest<Answer<UsualRoute[]>>('GET', path, companyHeader())
    return await file_manager.writeJSONInFile(fileName, dataOf(answer) ?? [], 'created_at')
  } catch (error) {
    logError(error, 'DOWNLOADING_USUAL_ROUTES_ERRROR')
    throw error
  }
}

/** Those in use, by name. An unreadable list counts as empty. */
export async function readUsualRoutes(): Promise<UsualRoute[]> {
  try {
    const routes = await readList<UsualRoute>(fileName)
    return routes.filter(({ active }) => active).sort((one, other) => one.name.localeCompare(other.name))
  } catch (error) {
    logError(error, 'READING USUAL_ROUTES')
    return []
  }
}
