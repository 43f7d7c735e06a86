import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { features } from '../core/features'
import { file_manager } from '../core/files/file_manager'
import type { Report } from '../core/records/report'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'

const file = 'reports'
const order = 'created_at'

/** What comes with each report, as far as the company's plan has it. */
export const relations = (): string =>
  [
    ...(features.hasFeature(features.TRAVEL_FEATURE) ? ['travel', 'travel.lines'] : []),
    ...(features.hasFeature(features.FEATURE_APP_ALERTS) ? ['alerts'] : []),
    'history.delegatee',
    'history.transition',
    'history.user',
    'history.role',
    'history.transition.status',
  ].join()

/** Replaces the stored reports by the server's; a failure leaves the old ones in use. */
export async function downloadReports(): Promise<Report[]> {
  const version = file_manager.versionOf(file)
  const user = modules.userController.getCurrentUserId()
  const path = withParams(apiPath('report'), { paginate: false, user, with: relations() })
  const reports = dataOf(await apiProvider.sendRequest<Answer<Report[]>>('GET', path, companyHeader()))
  // What was saved or deleted meanwhile may not be in the answer yet.
  return file_manager.versionOf(file) === version
    ? file_manager.writeJSONInFile(file, reports, order)
    : downloadReports()
}

/** Puts what the server has answered in the place of the phone's record, or adds it. */
export const saveReportInFile = (report: Report): Promise<Report[]> =>
  file_manager.changeJSONInFile<Report>(
    file,
    (reports) => {
      const isKnown = reports.some(({ _id }) => _id === report._id)
      return isKnown ? reports.map((one) => (one._id === report._id ? report : one)) : [...reports, report]
    },
    order,
  )
