import type { Company, User } from './records/user'

/** The stored user; nothing when nobody is logged in. */
export function getCurrentUser(): User | undefined {
  throw new Error('unbuilt')
}

/** The company named by `active_company`, else the first one with app access. */
export function getCurrentUserActiveCompany(): Company | undefined {
  throw new Error('unbuilt')
}

/** -1 when there is none. */
export function getActiveCompanyId(): number {
  throw new Error('unbuilt')
}

/** True while the user acts for somebody else. */
export function isDelegatedSession(): boolean {
  throw new Error('unbuilt')
}

/** The API host of every request: the user's own, else the active environment's. */
export function getCurrentHost(): string {
  throw new Error('unbuilt')
}
