import { getCurrentUserActiveCompany } from '../core/current_user'
import { settingsRepository } from '../core/settings'
import { appStatusManager } from '../ui/status_store'
import { expenseTypes, getExpenseFilters } from './expense_filters'
import { hasRoute } from './routes'
import { sideMenuRules } from './side_menu_rules'

/** What the menu is drawn with beside what it reads itself. */
export interface SideMenuData {
  unreadPushNotifications: number
  unreadPushNotificationsBadgeColor: string
  /** The list on display: -1 all expenses, 0 receipts, 1 invoices, 2 mileage, 4 allowances, 3 reports. */
  type_id: number
  expensesByType: Record<string, unknown>
}

export interface MenuEntry {
  /** The text's key. */
  label: string
  icon: string
  /** Without one a tap opens and closes the group. */
  route?: string
  /** For the route "home", as JSON. */
  filters?: string
  isCurrent?: boolean
  group?: { id: string; isOpen: boolean; entries: MenuEntry[] }
  /** Set apart from the app's own entries. */
  isSpecial?: boolean
}

/** The entries for this user, from the top. One whose route nobody answers is left out. */
export function menuEntries({ type_id, expensesByType }: SideMenuData): MenuEntry[] {
  const entries = [
    expensesEntry(type_id, expensesByType),
    { label: 'lang-reports', icon: 'icon-hojas-de-gastos-menu-white', route: 'reports', isCurrent: type_id === 3 },
    sideMenuRules.showMyTeamOption() && teamEntry(),
    sideMenuRules.canShowZelCard() && {
      label: 'lang-my-zel-card',
      icon: 'icon-zel-card-menu-white',
      route: 'zel_card_screen',
    },
    sideMenuRules.showConciliationsOption() && {
      label: 'lang-conciliation',
      icon: 'icon-conciliaciones-menu-white',
      route: 'conciliationMovements',
    },
    sideMenuRules.showAdvancePaymentsOption() && {
      label: 'lang-advance-payments',
      icon: 'icon-advance-menu-white-01',
      route: 'advance_payments_screen',
    },
    sideMenuRules.showExternalLinksOption() && {
      label: 'lang-external-links',
      icon: 'icon-help',
      route: 'external_links_screen',
      isSpecial: true,
    },
  ]
  return reachable(entries)
}

const reachable = (entries: (MenuEntry | false)[]): MenuEntry[] =>
  entries.filter((entry) => entry !== false).filter(({ route }) => !route || hasRoute(route))

function expensesEntry(shownType: number, expensesByType: Record<string, unknown>): MenuEntry {
  const hidden = settingsRepository.getSettings('hidden_menu_items')
  const isMenuItemHidden = (name: string) => Array.isArray(hidden) && hidden.includes(name)
  const unit = getCurrentUserActiveCompany()?.distance_unit
  const list = (entity: string, label: string, icon: string): MenuEntry => ({
    label,
    icon,
    route: 'home',
    filters: getExpenseFilters(entity),
    isCurrent: shownType === (expenseTypes[entity] ?? -1),
  })
  return {
    ...list('expenses', 'lang-all-my-expenses', 'icon-gastos-menu-white'),
    group: group('expenses-lateral-accordion-sub-menu', [
      !isMenuItemHidden('tickets') && list('ticket', 'lang-tickets', 'icon-ticket'),
      !isMenuItemHidden('invoices') && list('factura', 'lang-bills', 'icon-doc'),
      list('km', unit === 'MI' ? 'lang-miles' : 'lang-kilometres', 'icon-km'),
      sideMenuRules.showAllowancesOption(expensesByType) && list('dieta', 'lang-allowances', 'icon-dieta'),
    ]),
  }
}

/** A group for who also reviews advance payments, else the reports alone. */
function teamEntry(): MenuEntry {
  const entry = { label: 'lang-my-team', icon: 'icon-mi-equipo-menu-white' }
  const entries = reachable([
    { label: 'lang-reports', icon: 'icon-pack-list', route: 'myTeam' },
    sideMenuRules.showAdvancePaymentsMyTeamOption() && {
      label: 'lang-advance-payments',
      icon: 'icon-advance-list',
      route: 'myTeamAdvancePayments',
    },
  ])
  if (entries.length < 2) return { ...entry, route: 'myTeam' }
  return { ...entry, group: group('my-team-lateral-accordion-sub-menu', entries) }
}

const group = (id: string, entries: (MenuEntry | false)[]) => ({
  id,
  isOpen: appStatusManager.getStatus<boolean>(`side-menu.${id}.isOpen`, false),
  entries: reachable(entries),
})
