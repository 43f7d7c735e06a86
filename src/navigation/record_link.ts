import { logError } from '../core/logging'
import { beginWait } from './cover'
import { getDepartmentAndCompanyFromDeeplinkingUrl, showContentUnavailableModal } from './links'
import { sideMenuController } from './side_menu'
import { beginVisit } from './visits'

interface LinkedRecord {
  /** The user's own, as the phone has it. */
  find(id: string): Promise<{ _id?: string }>
  /** Fetches it anew: whoever sends a link has just changed something. */
  refresh(id: string): Promise<unknown>
  open(id: string): Promise<boolean>
  /** One that the user reviews, in the company and department that the link names. */
  openOfTeam(id: string, company?: string, department?: string): Promise<boolean>
  errorTag: string
}

/** A link to a record, from an e-mail for instance: to one's own ("my"), or to one that the user reviews. */
export async function openRecordLink(url: string, record: LinkedRecord): Promise<unknown> {
  const id = url.split('/').at(-1) ?? ''
  if (!url.includes('my')) {
    const { company, department } = getDepartmentAndCompanyFromDeeplinkingUrl(url)
    return sideMenuController.showMyTeamOption()
      ? record.openOfTeam(id, company, department)
      : showContentUnavailableModal()
  }
  const { _id } = await record.find(id)
  if (!_id) return showContentUnavailableModal()
  const isWanted = beginVisit()
  beginWait()
  // Without the server, the phone's copy has to do.
  await record.refresh(id).catch((error) => logError(error, record.errorTag))
  return isWanted() && record.open(id)
}
