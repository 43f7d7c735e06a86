import { companyHeader } from '../core/current_user'
import { logError } from '../core/logging'
import { controller } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { beginWait } from '../navigation/cover'
import { getDepartmentAndCompanyFromDeeplinkingUrl, showContentUnavailableModal } from '../navigation/links'
import { beginVisit } from '../navigation/screen_loader'
import { sideMenuController } from '../navigation/side_menu'
import { relations, saveReportInFile } from './report_file'
import * as reportRepository from './report_repository'

/** A link to a report, from an e-mail for instance: to one's own ("my"), or to one that the user reviews. */
export async function openReportLink(url: string): Promise<unknown> {
  const id = url.split('/').at(-1) ?? ''
  if (!url.includes('my')) {
    const { company, department } = getDepartmentAndCompanyFromDeeplinkingUrl(url)
    return sideMenuController.showMyTeamOption()
      ? controller.myTeamReportDetail('slide:right', id, company, department)
      : showContentUnavailableModal()
  }
  const { _id } = await reportRepository.getReportById(id)
  if (!_id) return showContentUnavailableModal()
  const isWanted = beginVisit()
  beginWait()
  await refresh(id).catch((error) => logError(error, 'REPORT_LINK_ERROR'))
  return isWanted() && controller.report_detail('slide:right', id)
}

/** Whoever sends a link has just changed something; without the server, the phone's copy has to do. */
async function refresh(id: string): Promise<void> {
  await saveReportInFile(dataOf(await reportRepository.getReportFromApi(id, companyHeader(), { with: relations() })))
}
