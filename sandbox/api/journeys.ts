import { caller, companyId } from '../access.ts'
import type { Call, Requests } from '../call.ts'
import { listed } from '../lists.ts'
import { related } from '../relations.ts'

/** The user's own travels and usual routes. */
export const journeys: Requests = {
  'GET /api/travels': (call) =>
    listed(call, mine(call, call.state.travels), (travel) => related('travel', travel, call.query.with, call)),
  'GET /api/usual-routes': (call) => listed(call, mine(call, call.state.usual_routes)),
}

/** Whose they are travels only inside the service. */
function mine<T extends { user_id: number }>(call: Call, rows: T[]): Omit<T, 'user_id'>[] {
  const user = caller(call)
  companyId(call, user)
  return rows.filter((row) => row.user_id === user.id).map(({ user_id, ...row }) => row)
}
