import './profile.css'
import { getCurrentUser } from '../core/current_user'
import type { Company } from '../core/records/company'
import { modules } from '../core/registry'
import { getJSONFromLocalStorage } from '../core/storage'

/** The user's own data, that of their first company, and for whom they can act today. */
export function load() {
  const user = getCurrentUser()
  return {
    user,
    company: user?.companies?.[0],
    delegations: delegations(),
    isLocked: isManaged(user?.company_type_id, user?.role?.id),
  }
}

/** A company looks after the data of its employees, other than its administrators. */
const isManaged = (companyType: unknown, role: unknown) =>
  String(companyType) !== '0' && !['1', '2'].includes(String(role))

function delegations() {
  const companies = getJSONFromLocalStorage<Company[]>('allCompanies', [])
  return modules.userRepository
    .offeredDelegations()
    .map((delegation) => ({ ...delegation, company: companies.find(({ id }) => id === delegation.company_id) }))
}
