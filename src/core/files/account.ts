import { getJSONFromLocalStorage, keyValues } from '../storage'

/**
 * Whose files the app works on. The login calls this as soon as it knows who has come, before it reads or writes
 * any list. It holds through a delegated session and after the logout, until somebody else logs in.
 */
export function useAccount(host: string, userId: number | string): void {
  keyValues.setItem('account', `${encodeURIComponent(host)}/${encodeURIComponent(userId)}`)
}

/** The folder of the account in use; before the first login that of nobody. */
export const accountFolder = (): string => keyValues.getItem('account') ?? 'nobody'

interface Delegation {
  delegation_company: number | string
  delegator_id: number | string
}

/**
 * The folder that the session works in: the account's own, or within it that of the person it acts for. Whoever
 * waits for an answer compares it before and after, so that nobody's list ends up with somebody else's.
 */
export function sessionFolder(): string {
  const delegation = getJSONFromLocalStorage<Delegation | null>('delegatee_data', null)
  const own = accountFolder()
  return delegation ? `${own}/${delegation.delegation_company}/${delegation.delegator_id}` : own
}
