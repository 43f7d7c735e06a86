import { unauthorized } from './answers.ts'
import type { Call } from './call.ts'
import type { Person } from './state.ts'

/** The user whose data the token opens; refuses with 401. */
export function caller(call: Call): Person {
  const claims = call.tokens.check(call.headers.authorization, hostName(call))
  const user = call.state.users.find((one) => one.id === claims.sub && one.active)
  if (!user) throw unauthorized()
  return user
}

/** The company that the request is about: its header, else the user's own. Refuses one that the user has no access to. */
export function companyId(call: Call, user = caller(call)): number {
  const open = user.companies.filter((link) => link.app_access === 1).map((link) => link.id)
  const id = call.headers.company === undefined ? (user.active_company ?? open[0]) : Number(call.headers.company)
  if (id === undefined || !open.includes(id)) throw unauthorized()
  return id
}

export const hostName = (call: Pick<Call, 'host'>) => call.host.replace(/:\d+$/, '')
