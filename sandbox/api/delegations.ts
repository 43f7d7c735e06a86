/*
 * Exchanges the caller's own login for tokens that act as another person, and ends the token that
 * a request carries. The login needs a delegation that names both people, grants app access and
 * covers today. The delegator then becomes the token's subject, while the caller stays on it as
 * delegatee.
 */
import { caller, hostName } from '../access.ts'
import { ok, Refusal } from '../answers.ts'
import type { Requests } from '../call.ts'
import { dayOf } from '../sample/dates.ts'

/** Acting for somebody else, as long as the delegation lasts. */
export const delegations: Requests = {
  'POST /api/auth/delegatedLogin': (call) => {
    const user = caller(call)
    const delegator = Number(call.fields.delegator)
    const today = dayOf(new Date())
    const delegation = call.state.delegations.find(
      (one) =>
        one.delegatee_id === user.id &&
        one.delegator_id === delegator &&
        Boolean(one.app_access) &&
        one.date_from <= today &&
        today <= one.date_to,
    )
    // The delegatee that is sent must be the caller too, even if a delegation was found.
    if (!delegation || Number(call.fields.delegatee) !== user.id) {
      throw new Refusal(400, { message: 'There is no such delegation.' })
    }
    const claims = { sub: delegator, host: hostName(call), delegatee: user.id, company: delegation.company_id }
    return call.tokens.issue(claims, call.state.token_seconds)
  },

  'POST /api/auth/delegatedLogout': (call) => {
    caller(call)
    call.tokens.end(call.headers.authorization)
    return ok()
  },
}
