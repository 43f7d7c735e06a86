/** What the menu is drawn with beside what it reads itself. */
export interface SideMenuData {
  unreadPushNotifications: number
  unreadPushNotificationsBadgeColor: string
  /** The list on display: -1 all expenses, 0 receipts, 1 invoices, 2 mileage, 4 allowances, 3 reports. */
  type_id: number
  expensesByType: Record<string, unknown>
}

/** Draws the menu; home and the reports screen call it each time they open. */
export function renderSideMenu(_data: SideMenuData): void {
  throw new Error('unbuilt')
}
export function sideMenu(_action: 'open' | 'close'): Promise<unknown> {
  throw new Error('unbuilt')
}
export const isSideMenuOpen = (): boolean => document.body.hasAttribute('data-open-aside')

export const sideMenuController = {
  highlightOption(_route: string): void {
    throw new Error('unbuilt')
  },
  showMyTeamOption(): boolean {
    throw new Error('unbuilt')
  },
  showAdvancePaymentsMyTeamOption(): boolean {
    throw new Error('unbuilt')
  },
  showAllowancesOption(_expensesByType: Record<string, unknown>): boolean {
    throw new Error('unbuilt')
  },
  showConciliationsOption(): boolean {
    throw new Error('unbuilt')
  },
  showExternalConciliationsOption(): boolean {
    throw new Error('unbuilt')
  },
  showAdvancePaymentsOption(): boolean {
    throw new Error('unbuilt')
  },
  showExternalLinksOption(): boolean {
    throw new Error('unbuilt')
  },
}
