import { isMatch, pick } from 'lodash-es'
import type { Company } from '../../src/core/records/company.ts'
import { caller, companyId, isGranted } from '../access.ts'
import { invalid, need, notFound, ok, Refusal } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { newPerson } from '../sample/people.ts'
import { isEmail } from '../shape.ts'
import { personBy, type State } from '../state.ts'

/** Signing up, the terms, the first company, and leaving. */
export const accounts: Requests = {
  'POST /api/register': ({ state, fields }) => {
    const { email, password, country, company_type_id } = fields
    if (!isEmail(email)) throw invalid({ email: ['lang-register-invalid-email'] })
    if (personBy(state, email)) throw invalid({ email: ['lang-register-error'] })
    if (!/[A-Z]/.test(password) || !/\d/.test(password)) throw invalid({ password: ['lang-invalid-password'] })
    state.users.push(
      newPerson({
        id: Math.max(...state.users.map((one) => one.id)) + 1,
        name: email.split('@')[0],
        email: email.trim().toLowerCase(),
        password,
        host: country === 'fr' ? 'fr' : 'es',
        // Until the link of the e-mail is followed: /sandbox/pages/validate?email=...
        status_id: 0,
        id_role: Number(fields.id_role),
        company_type_id: Number(company_type_id),
        companies: [],
        departments: [],
      }),
    )
    return ok()
  },

  'POST /api/register/accept-terms': (call) => {
    const { pop_checked, tyc_checked } = call.fields
    if (Number(pop_checked) !== 1 || Number(tyc_checked) !== 1) throw refused('Hay que aceptar ambos textos.')
    Object.assign(caller(call), { pop_checked: 1, tyc_checked: 1 })
    return ok()
  },

  'GET /api/companies/getByCif/:cif': (call) => {
    caller(call)
    const company = call.state.companies.find((one) => one.cif === call.params.cif?.toUpperCase())
    if (!company) throw notFound()
    return ok(introduced(call.state, company))
  },

  'POST /api/companies': (call) => {
    caller(call)
    const { cif, name, fiscal_address, postal_code, city, country_id = 'ES', distance_unit = 'KM' } = call.fields
    if (call.state.companies.some((one) => one.cif === cif)) throw refused('Esa empresa ya existe.')
    const company = {
      id: Math.max(...call.state.companies.map((one) => one.id)) + 1,
      cif,
      name,
      fiscal_address,
      postal_code,
      city,
      country_id,
      distance_unit,
      currency: country_id === 'GB' ? 'GBP' : 'EUR',
      language: country_id === 'GB' ? 'en' : country_id.toLowerCase(),
      license_id: 1,
      license: { features: [1, 4].map((id) => ({ id })) },
      settings: { settings: { app: {}, global: {} } },
    }
    call.state.companies.push(company)
    return ok(introduced(call.state, company))
  },

  /** The phone puts the answer in the place of the user's first company, as it stands. */
  'PUT /api/companies/:id': (call) => {
    const user = caller(call)
    const link = user.companies.find((one) => one.id === Number(call.params.id))
    const company = call.state.companies.find((one) => one.id === link?.id)
    if (!company) throw notFound()
    const given = pick(call.fields, ['name', 'cif', 'fiscal_address', 'postal_code', 'city'])
    const mayChange = user.company_type_id === 0 || link?.id_role === 1 || link?.id_role === 2
    // Others send it back as it is.
    if (!mayChange && !isMatch(company, given)) throw refused('Solo un responsable cambia la empresa.')
    need({ ...company, ...given }, ['name', 'cif'])
    Object.assign(company, given)
    return ok({ ...company, pivot: link })
  },

  'POST /api/users/:id/deactivate': (call) => {
    const user = caller(call)
    if (user.id !== Number(call.params.id)) throw refused('Solo puede borrar su propia cuenta.')
    user.active = false
    return ok()
  },

  'GET /api/actionPermissions/:action': (call) => {
    const user = caller(call)
    const { action = '' } = call.params
    return ok({ action, granted: isGranted(user, companyId(call, user), action) })
  },
}

/** What somebody may know of a company before joining it; the free plan has one user. */
function introduced(state: State, company: Company) {
  const { id, name, fiscal_address, postal_code, city, country_id, distance_unit, license_id } = company
  const isEmpty = !state.users.some((user) => user.companies.some((link) => link.id === id))
  const can_add_users = license_id !== 1 || isEmpty
  return { id, name, fiscal_address, postal_code, city, country_id, distance_unit, can_add_users }
}

const refused = (message: string) => new Refusal(403, { status: 'error', data: { message } })

/** What the link in the e-mail after a sign-up does. */
export function validateAccount({ state, query }: Call): boolean {
  const user = personBy(state, query.email)
  if (user?.status_id === 0) user.status_id = 1
  return user !== undefined
}
