import { getCurrentUser, isDelegatedSession } from '../core/current_user'
import { features } from '../core/features'
import type { Company } from '../core/records/company'
import type { Department } from '../core/records/department'
import { modules } from '../core/registry'
import { getJSONFromLocalStorage } from '../core/storage'
import type { MenuEntry } from '../navigation/side_menu_entries'

const allCompanies = () => getJSONFromLocalStorage<Company[]>('allCompanies', [])

/** The feature and the role need not belong to the same company. */
export function showMyTeamOption(): boolean {
  const companies = allCompanies()
  if (isDelegatedSession() || !features.hasFeatureInAnyCompany(features.FEATURE_APP_VALIDATION, companies)) return false
  const departments = getJSONFromLocalStorage<Department[]>('allDepartments', [])
  const roles = [...departments, ...companies].flatMap(({ pivot }) => pivot?.id_role || [])
  return [...roles, getCurrentUser()?.id_role].some(modules.roleRepository.isValidator)
}

export const showAdvancePaymentsMyTeamOption = (): boolean =>
  allCompanies().some((company) =>
    modules.userRepository.userHasActionPermissionOnCompany('show_advance_payments', company),
  )

/** A group for who also reviews advance payments, else the reports alone. */
export function teamEntry(): MenuEntry | false {
  if (!showMyTeamOption()) return false
  const entry = { label: 'lang-my-team', icon: 'icon-mi-equipo-menu-white' } as const
  if (!showAdvancePaymentsMyTeamOption()) return { ...entry, route: 'myTeam' }
  const entries: MenuEntry[] = [
    { label: 'lang-reports', icon: 'icon-pack-list', route: 'myTeam' },
    { label: 'lang-advance-payments', icon: 'icon-advance-list', route: 'myTeamAdvancePayments' },
  ]
  return { ...entry, group: { id: 'my-team-lateral-accordion-sub-menu', entries } }
}
