import { companyHeader } from '../core/current_user'
import { logError } from '../core/logging'
import { changeOwnRecords } from '../core/own_records'
import type { AdvancePaymentLine } from '../core/records/advance_payment'
import { controller } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { beginWait } from '../navigation/cover'
import { getDepartmentAndCompanyFromDeeplinkingUrl, showContentUnavailableModal } from '../navigation/links'
import { beginVisit } from '../navigation/screen_loader'
import { sideMenuController } from '../navigation/side_menu'
import {
  getAdvancePaymentById,
  getAdvancePaymentFromApi,
  historyRelations,
  linesFile,
  saveOrUpdateAdvancePaymentInFile,
} from './advance_repository'

/** A link to an advance, from an e-mail for instance: to one's own ("my"), or to one that the user reviews. */
export async function handleAdvancePaymentsRedirection(url: string): Promise<unknown> {
  const id = url.split('/').at(-1) ?? ''
  if (!url.includes('my')) {
    const { company, department } = getDepartmentAndCompanyFromDeeplinkingUrl(url)
    return sideMenuController.showMyTeamOption()
      ? controller.myTeamAdvancePaymentDetail('slide:right', id, company, department)
      : showContentUnavailableModal()
  }
  const { _id } = await getAdvancePaymentById(id)
  if (!_id) return showContentUnavailableModal()
  const isWanted = beginVisit()
  beginWait()
  await refresh(id).catch((error) => logError(error, 'ADVANCE_PAYMENT_LINK_ERROR'))
  return isWanted() && controller.advance_payment_detail('slide:right', id)
}

/** Whoever sends a link has just changed something; without the server, the phone's copy has to do. */
async function refresh(id: string): Promise<void> {
  const relations = { with: `lines,${historyRelations}` }
  const { lines, ...advance } = dataOf(await getAdvancePaymentFromApi(id, companyHeader(), relations))
  await saveOrUpdateAdvancePaymentInFile(advance)
  if (!lines) return
  await changeOwnRecords<AdvancePaymentLine>(linesFile, (stored) => [
    ...stored.filter(({ advance_payment_id }) => advance_payment_id !== id),
    ...lines,
  ])
}
