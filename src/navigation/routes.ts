/** A tapped element with a route ("data-ruta"), and what its attributes say. Ids stay text. */
export interface Tap {
  element: HTMLElement
  event: JQuery.TriggeredEvent
  route: string
  animation?: string
  id?: string
  activeSlide?: string
  goto?: string
  action?: string
  notEditable: boolean
  reportStatusId?: string
  actionId?: string
  targetStatusId?: string
  reportId?: string
  reportName?: string
  companyId?: string
  departmentId?: string
  advancePaymentId?: string
  advancePaymentName?: string
  expenseId?: string
  // biome-ignore-start lint/suspicious/noExplicitAny: each route has its own records
  movements: any[]
  expenses: any[]
  filters?: any
  payload?: any
  // biome-ignore-end lint/suspicious/noExplicitAny: each route has its own records
}

/** What each route does. An element is actionable exactly when it carries a route. */
export function addRoutes(_routes: Record<string, (tap: Tap) => unknown>): void {
  throw new Error('unbuilt')
}

/** Where a route of an overlay looks its elements up: the topmost layer, else the page. */
export function topmostScope(): HTMLElement {
  throw new Error('unbuilt')
}
