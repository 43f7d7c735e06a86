import { approves, caller, companiesOf, companyId, roleIn } from '../access.ts'
import { ok, unauthorized } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { listed } from '../lists.ts'
import { related } from '../relations.ts'
import { type Person, personBy } from '../state.ts'

/** The profile, the question whether the phone is up to date, and the search for colleagues. */
export const users: Requests = {
  'GET /api/me': (call) => ok(profile(call)),

  'PUT /api/me': (call) => {
    const user = caller(call)
    const { name, email, distance_unit_price, language, ids_companies, id_role, status_id } = call.fields
    if (email && personBy(call.state, email) !== user && personBy(call.state, email)) throw unauthorized()
    const given = { name, email, distance_unit_price: distance_unit_price && Number(distance_unit_price), language }
    Object.assign(user, Object.fromEntries(Object.entries(given).filter(([, value]) => value !== undefined)))
    // The first login names the company; whoever has one can't move to another.
    if (user.status_id === 1 && ids_companies) {
      const role = Number(id_role)
      user.companies = [{ id: Number(ids_companies[0]), app_access: 1, id_role: role, allowance_tariff_id: -1 }]
      Object.assign(user, { id_role: role, status_id: Number(status_id) })
    }
    return ok(profile(call))
  },

  'POST /api/me/lastSync': (call) => {
    const since = call.fields.last_sync_at
    const changed = call.state.changed[caller(call).id] ?? call.state.started
    return ok({ is_sync: since !== undefined && changed <= since })
  },

  'GET /api/users': (call) => {
    const user = caller(call)
    const company = companyId(call, user)
    const department = call.headers.department && Number(call.headers.department)
    if (!approves(roleIn(user, company, department || undefined))) throw unauthorized()
    const text = (call.query.nameOrMail ?? '').toLowerCase()
    const found = call.state.users.filter(
      (one) =>
        one.companies.some((link) => link.id === company) &&
        (!department || one.departments.some((link) => link.id === department)) &&
        `${one.name} ${one.email}`.toLowerCase().includes(text),
    )
    return listed(call, found, ({ id, name, email }) => ({ id, name, email }))
  },
}

function profile(call: Call) {
  const user = caller(call)
  const companies = companiesOf(call, user)
  const company = companies.some((link) => link.app_access === 1) ? companyId(call, user) : undefined
  return related('user', { ...own(user), companies }, call.query.with, { state: call.state, company })
}

/** Without what only the service knows. */
function own({ password, host, login, active, failed_logins, traveler_id, ...record }: Person) {
  return record
}
