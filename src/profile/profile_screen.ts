import './profile.css'
import { getCurrentUser } from '../core/current_user'
import type { Company } from '../core/records/company'
import { modules } from '../core/registry'
import { getJSONFromLocalStorage } from '../core/storage'
import { noteRecord } from '../navigation/touched_fields'
import { currentPage } from '../ui/page'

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

export function afterRender({ user, company }: ReturnType<typeof load>): void {
  const [ofUser, ofCompany] = currentPage().querySelectorAll<HTMLFormElement>('form')
  if (ofUser && user) noteRecord(ofUser, user)
  if (ofCompany && company) noteRecord(ofCompany, company)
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
