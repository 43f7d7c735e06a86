import { logError } from '../core/logging'
import { beginWait } from './cover'
import { showContentUnavailableModal } from './links'
import { beginVisit } from './visits'

interface LinkedRecord {
  /** The user's own, as the phone has it. */
  find(id: string): Promise<{ _id?: string }>
  /** Fetches it anew: whoever sends a link has just changed something. */
  refresh(id: string): Promise<unknown>
  open(id: string): Promise<boolean>
  errorTag: string
}

/** A link to a record of the user's own, from an e-mail for instance. Those of a team have no "my". */
export async function openRecordLink(url: string, record: LinkedRecord): Promise<unknown> {
  if (!url.includes('my')) return undefined
  const id = url.split('/').at(-1) ?? ''
  const { _id } = await record.find(id)
  if (!_id) return showContentUnavailableModal()
  const isWanted = beginVisit()
  beginWait()
  // Without the server, the phone's copy has to do.
  await record.refresh(id).catch((error) => logError(error, record.errorTag))
  return isWanted() && record.open(id)
}
