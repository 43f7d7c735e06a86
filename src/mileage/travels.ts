import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import type { Travel } from '../core/records/travel'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'

const fileName = 'travels'

/** Replaces the stored travels by the user's, the newest first; a failure leaves the old ones in use. */
export async function downloadTravels(): Promise<Travel[]> {
  const path = withParams(apiPath('travels'), { paginate: false, user: modules.userController.getCurrentUserId() })
  try {
    const answer = await apiProvider.sendRequest<Answer<Travel[]>>('GET', path, companyHeader())
    return await file_manager.writeJSONInFile(fileName, dataOf(answer) ?? [], 'created_at')
  } catch (error) {
    logError(error, 'DOWNLOADING_TRAVELS_ERROR')
    throw error
  }
}

/** An unreadable list counts as empty. */
export async function getTravelsFromFile(): Promise<Travel[]> {
  try {
    return await readList<Travel>(fileName)
  } catch (error) {
    logError(error, 'READING TRAVELS')
    return []
  }
}
