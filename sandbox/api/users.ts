import { caller, companyId } from '../access.ts'
import { ok } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { related } from '../relations.ts'
import type { Person } from '../state.ts'

/** The profile, and the question whether the phone is up to date. */
export const users: Requests = {
  'GET /api/me': (call) => ok(profile(call)),

  'PUT /api/me': (call) => {
    Object.assign(caller(call), call.fields)
    return ok(profile(call))
  },

  'POST /api/me/lastSync': (call) => {
    const { id } = caller(call)
    const since = call.fields.last_sync_at
    const changed = call.state.changed[id]
    return ok({ is_sync: since !== undefined && (changed === undefined || changed <= since) })
  },
}

function profile(call: Call) {
  const user = caller(call)
  const company = user.companies.some((link) => link.app_access === 1) ? companyId(call, user) : undefined
  return related('user', own(user), call.query.with, { state: call.state, user, company })
}

/** Without what only the service knows. */
function own(user: Person) {
  const { password, host, login, active, failed_logins, ...record } = user
  return record
}
