import { apiPath } from '../core/config/global'
import { openDownloaded } from '../core/files/downloaded'
import { logError } from '../core/logging'
import { controller } from '../core/registry'
import { failureOf } from '../core/requests/answers'
import { App } from '../core/requests/app_requests'
import { showSessionExpired } from '../core/requests/session_end'
import { sessionAtWork } from '../core/session_at_work'
import { adviceOn, say } from '../navigation/feedback'
import { app_history } from '../navigation/history'
import { contextMenu, isContextMenuShowing } from '../navigation/panels'
import { loader } from '../ui/page'
import * as reportRepository from './report_repository'

/** Opens a report as the service prints it. The file leaves the phone when the app is in front again. */
export async function downloadReport(id: string): Promise<void> {
  if (isContextMenuShowing()) await contextMenu('hide', 'top')
  const session = sessionAtWork()
  const screen = app_history.history.at(-1)
  /** Who has gone on doesn't want it any more. */
  const isLeft = () => app_history.history.at(-1) !== screen
  loader('show')
  try {
    const company = reportRepository.getReportUnderReview(id)?.company_id
    const file = await App.downloadFile2(apiPath('report', 'pdf', id), {}, company)
    if (isLeft()) return
    const name = `report_${id}_${Date.now()}.pdf`
    await openDownloaded(name, new Blob([file], { type: 'application/pdf' }))
  } catch (failure) {
    if (session.aborted || isLeft()) return
    logError(failure, 'DOWNLOADING_REPORT_ERROR')
    if (failureOf(failure).status === 403) return void controller.logout(undefined, showSessionExpired)
    say('problem', adviceOn(failure, 'lang-download-pdf-error'))
  }
  loader('hide')
}
