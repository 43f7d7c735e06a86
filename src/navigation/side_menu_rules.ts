import { isEmpty } from 'lodash-es'
import { getCurrentUser, getCurrentUserActiveCompany, isDelegatedSession } from '../core/current_user'
import { features } from '../core/features'
import type { Card } from '../core/records/card'
import type { Company } from '../core/records/company'
import type { Department } from '../core/records/department'
import { settingsRepository } from '../core/settings'
import { socket } from '../core/socket'
import { getJSONFromLocalStorage } from '../core/storage'

/** What the menu asks of features. Until one answers, the entries that depend on it are left out. */
export const sideMenuSockets = {
  isValidator: socket<(roleId?: number) => boolean>(() => false),
  /** Which of the actions the user may do. */
  getActionsPermission: socket<(actions: string[]) => Record<string, boolean | undefined>>(() => ({})),
  userHasActionPermissionOnCompany: socket<(action: string, company: Company) => boolean>(() => false),
  currentUserHasAllowanceTariff: socket<() => boolean>(() => false),
  /** Of the first company payment card; false without one. */
  getCurrentZelCardLast4DigitsOfPan: socket<() => string | false>(() => false),
  countActiveDelegations: socket<() => number>(() => 0),
  /** The user's cards whose movements can be reconciled. */
  getUserCards: socket<() => Card[]>(() => []),
}

/** Which lists the user gets to see, by plan, settings, roles and permissions. */
export const sideMenuRules = {
  userIsInDelegateeMode(view: string): boolean {
    return isDelegatedSession() && ['myTeam', 'conciliations'].includes(view)
  },

  /** The feature and the role need not belong to the same company. */
  showMyTeamOption(): boolean {
    const companies = getJSONFromLocalStorage<Company[]>('allCompanies', [])
    if (sideMenuRules.userIsInDelegateeMode('myTeam')) return false
    if (!features.hasFeatureInAnyCompany(features.FEATURE_APP_VALIDATION, companies)) return false
    const departments = getJSONFromLocalStorage<Department[]>('allDepartments', [])
    const roles = [...departments, ...companies].flatMap(({ pivot }) => pivot?.id_role || [])
    return (
      roles.some((role) => sideMenuSockets.isValidator(role)) || sideMenuSockets.isValidator(getCurrentUser()?.id_role)
    )
  },

  showAdvancePaymentsMyTeamOption(): boolean {
    const companies = getJSONFromLocalStorage<Company[]>('allCompanies', [])
    return companies.some((company) =>
      sideMenuSockets.userHasActionPermissionOnCompany('show_advance_payments', company),
    )
  },

  /** Also while there still are allowances from before. */
  showAllowancesOption(expensesByType: Record<string, unknown>): boolean {
    return 4 in expensesByType || (isOn(features.FEATURE_ALLOWANCES) && sideMenuSockets.currentUserHasAllowanceTariff())
  },

  /** How many people the user can act for today. */
  countDelegations(): number {
    return !isDelegatedSession() && features.hasFeature(features.FEATURE_APP_DELEGATIONS)
      ? sideMenuSockets.countActiveDelegations()
      : 0
  },

  canShowZelCard(): boolean {
    return (
      !isDelegatedSession() &&
      features.hasFeature(features.FEATURE_ZEL_CARDS) &&
      sideMenuSockets.getCurrentZelCardLast4DigitsOfPan() !== false
    )
  },

  showConciliationsOption(): boolean {
    return (
      sideMenuSockets.getUserCards().length > 0 &&
      isOn(features.FEATURE_CARDS) &&
      sideMenuRules.showExternalConciliationsOption()
    )
  },

  showExternalConciliationsOption(): boolean {
    const may = sideMenuSockets.getActionsPermission(['reconcile', 'deconcile', 'app_conciliation'])
    return (
      isOn(features.FEATURE_APP_CONCILIATIONS) &&
      Boolean((may.reconcile || may.deconcile) && may.app_conciliation) &&
      (!sideMenuRules.userIsInDelegateeMode('conciliations') ||
        settingsRepository.getSettings('has_conciliations_in_delegatee_mode') === true)
    )
  },

  showAdvancePaymentsOption(): boolean {
    return (
      isOn(features.FEATURE_ADVANCE_PAYMENTS) &&
      Boolean(sideMenuSockets.getActionsPermission(['show_advance_payments']).show_advance_payments)
    )
  },

  showExternalLinksOption(): boolean {
    return !isEmpty(settingsRepository.getSettings<{ label?: unknown }>('help_menu', {}).label)
  },
}

const isOn = (feature: number): boolean => features.hasFeature(feature, getCurrentUserActiveCompany()?.id)
