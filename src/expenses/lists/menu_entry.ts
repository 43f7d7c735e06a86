import { tickets } from '../../core/config/expenses'
import { getCurrentUserActiveCompany } from '../../core/current_user'
import { features } from '../../core/features'
import { modules } from '../../core/registry'
import { settingsRepository } from '../../core/settings'
import type { TextKey } from '../../core/text_keys'
import type { MenuEntry, SideMenuData } from '../../navigation/side_menu_entries'
import { expenseTypes, getExpenseFilters } from './company_filters'

/** All expenses, and beneath them those of each type. */
export function expensesEntry({ type_id, expensesByType }: SideMenuData): MenuEntry {
  const hidden = settingsRepository.getSettings('hidden_menu_items')
  const isMenuItemHidden = (name: string) => Array.isArray(hidden) && hidden.includes(name)
  const company = getCurrentUserActiveCompany()
  const showAllowancesOption =
    // Also while there still are some from before.
    tickets.types.dieta in expensesByType ||
    (features.hasFeature(features.FEATURE_ALLOWANCES, company?.id) &&
      modules.userRepository.currentUserHasAllowanceTariff())
  const list = (entity: string, label: TextKey, icon: string): MenuEntry => ({
    label,
    icon,
    route: 'home',
    filters: getExpenseFilters(entity),
    isCurrent: type_id === (expenseTypes[entity] ?? -1),
  })
  const entries = [
    !isMenuItemHidden('tickets') && list('ticket', 'lang-tickets', 'icon-ticket'),
    !isMenuItemHidden('invoices') && list('factura', 'lang-bills', 'icon-doc'),
    list('km', company?.distance_unit === 'MI' ? 'lang-miles' : 'lang-kilometres', 'icon-km'),
    showAllowancesOption && list('dieta', 'lang-allowances', 'icon-dieta'),
  ]
  return {
    ...list('expenses', 'lang-all-my-expenses', 'icon-gastos-menu-white'),
    group: { id: 'expenses-lateral-accordion-sub-menu', entries },
  }
}
