import { getJSONFromLocalStorage, keyValues, saveJSONInLocalStorage } from '../storage'

/** Somebody who has logged in on this phone, and the folder that holds their files. */
interface Account {
  folder: string
  host: string
  userId: string
  /** No other account on this phone has it; empty once somebody else has logged in with the address. */
  email: string
}

/**
 * Whose files the app works on. The login calls this as soon as it knows who has come, before it reads or writes
 * any list. It holds through a delegated session and after the logout, until somebody else logs in. An account that
 * has moved to another host is known by its e-mail address, and finds its files again; on the same host another id is
 * another person, whatever the address.
 */
export function useAccount(host: string, userId: number | string, email?: string | null): void {
  const account = { host, userId: String(userId), email: email?.toLowerCase() ?? '' }
  const known = getJSONFromLocalStorage<Account[]>('accounts', [])
  const own =
    known.find((one) => one.host === host && one.userId === account.userId) ??
    known.find((one) => one.host !== host && one.email !== '' && one.email === account.email)
  const others = known
    .filter((one) => one !== own)
    .map((one) => (one.email === account.email ? { ...one, email: '' } : one))

  const name = `${encodeURIComponent(host)}/${encodeURIComponent(userId)}`
  // An account that has moved since may have the name.
  const isTaken = others.some(({ folder }) => folder === name)
  const folder = own?.folder ?? (isTaken ? `${name} ${Date.now()}` : name)
  saveJSONInLocalStorage([...others, { ...account, folder }], 'accounts')
  keyValues.setItem('account', folder)
}

/**
 * Finds the account at work again when its entry can no longer be read. Without it the user would see none of their
 * lists; where nobody can tell whose they are, false.
 */
export function findAccount(userId: number | string | undefined): boolean {
  if (keyValues.getItem('account') !== null) return true
  const known = getJSONFromLocalStorage<Account[]>('accounts', [])
  const [own, ...others] = known.filter((one) => one.userId === String(userId))
  if (!own || others.length > 0) return false
  keyValues.setItem('account', own.folder)
  return true
}

/** The folder of the account in use; before the first login that of nobody. */
export const accountFolder = (): string => keyValues.getItem('account') ?? 'nobody'

interface Delegation {
  delegation_company: number | string
  delegator_id: number | string
}

/** Within the account's folder, that of a person it acts for. */
export const delegationFolder = ({ delegation_company, delegator_id }: Delegation): string =>
  `${delegation_company}/${delegator_id}`

/**
 * The folder that the session works in: the account's own, or within it that of the person it acts for. Whoever
 * waits for an answer compares it before and after, so that nobody's list ends up with somebody else's.
 */
export function sessionFolder(): string {
  const delegation = getJSONFromLocalStorage<Delegation | null>('delegatee_data', null)
  const own = accountFolder()
  return delegation ? `${own}/${delegationFolder(delegation)}` : own
}
