/*
 * Answers requests about the logged-in person's own record and searches the colleagues of one
 * company. The record lives in the shared state: the PUT changes it in place, so later requests
 * see the change. Reading and writing both end in `profile`, which drops the fields kept back by
 * `own`, adds the companies and lets `related` attach what `with` asks for.
 */
import { pick } from 'lodash-es'
import { approves, caller, companiesOf, companyId, roleIn } from '../access.ts'
import { invalid, message, ok, unauthorized } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { listed } from '../lists.ts'
import { related } from '../relations.ts'
import { isEmail, shaped } from '../shape.ts'
import { type Person, personBy, type State } from '../state.ts'

/** The profile, the question whether the phone is up to date, and the search for colleagues. */
export const users: Requests = {
  'GET /api/me': (call) => ok(profile(call)),

  'PUT /api/me': (call) => {
    const user = caller(call)
    const { email, ids_companies, id_role, status_id } = call.fields
    // Runs before `Object.assign`, so a refused address leaves the record as it was.
    checkEmail(call.state, user, email)
    const own = pick(call.fields, ['name', 'email', 'distance_unit_price', 'language'])
    // The default covers only an undefined name, which keeps the old one; a null name becomes ''
    // below.
    const { name = user.name, ...given } = shaped(own, { distance_unit_price: 'number' })
    Object.assign(user, given, { name: name ?? '' })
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
    // Someone without a recorded change counts as changed when the state started. Equal times
    // count as up to date, a missing `last_sync_at` doesn't.
    const changed = call.state.changed[caller(call).id] ?? call.state.started
    return ok({ is_sync: since !== undefined && changed <= since })
  },

  'GET /api/users': (call) => {
    const user = caller(call)
    const company = companyId(call, user)
    // A missing, empty or zero header means no department: the role is then asked without one, and
    // the filter below skips that test.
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

function checkEmail(state: State, user: Person, email: string | undefined): void {
  if (email === undefined) return
  if (!isEmail(email)) throw invalid({ email: [message.wrong] })
  const owner = personBy(state, email)
  // Compares the objects themselves, so people may send their own address back.
  if (owner && owner !== user) throw invalid({ email: [message.taken] })
}

function profile(call: Call) {
  const user = caller(call)
  const companies = companiesOf(call, user)
  const company = companies.some((link) => link.app_access === 1) ? companyId(call, user) : undefined
  return related('user', { ...own(user), companies }, call.query.with, { state: call.state, company })
}

/** Without what only the service knows. */
function own({ password, host, login, active, failed_logins, ...record }: Person) {
  return record
}
