import { delegationFolder } from '../../core/files/account'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../../core/storage'

/** Somebody whom the user has acted for, in one company; the ids as the tapped row held them. */
export interface Colleague {
  delegatee_id: string
  delegator_id: string
  delegation_company: string
  name: string
  /** The service lets nobody act for them any more. */
  isOver?: boolean
}

const entry = 'colleagues'

/** Their folders on the phone may hold what the server doesn't have yet. */
export const knownColleagues = (): Colleague[] => getJSONFromLocalStorage(entry, [])

export function forgetColleague(colleague: Omit<Colleague, 'name'>): void {
  const folder = delegationFolder(colleague)
  const others = knownColleagues().filter((one) => delegationFolder(one) !== folder)
  saveJSONInLocalStorage(others, entry)
}

export function noteColleague(colleague: Colleague): void {
  forgetColleague(colleague)
  saveJSONInLocalStorage([...knownColleagues(), colleague], entry)
}
