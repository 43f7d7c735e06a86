import { globalConfig } from '../core/config/global'
import { log, logEvent } from '../core/logging'
import { readJSON } from '../core/requests/http'

/** A tapped element with a route ("data-ruta"), and what its attributes say. Ids stay text. */
export interface Tap {
  element: HTMLElement
  event: Event
  route: string
  animation?: string
  id?: string
  activeSlide?: string
  goto?: string
  action?: string
  notEditable: boolean
  reportStatusId?: string
  actionId?: string
  actionName?: string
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

const routes = new Map<string, (tap: Tap) => unknown>()

/** What each route does. An element is actionable exactly when it carries a route. */
export function addRoutes(added: Record<string, (tap: Tap) => unknown>): void {
  for (const [name, action] of Object.entries(added)) {
    if (routes.has(name)) throw new Error(`Two routes are named "${name}"`)
    routes.set(name, action)
  }
}

export const hasRoute = (name: string): boolean => routes.has(name)

/** The dialog, sheet or page that holds a tapped element: where its handler looks for the others of its form. */
export const placeOf = (element: HTMLElement): HTMLElement =>
  element.closest<HTMLElement>('.mensaje, .page-in-page, .data-contenido') ?? document.body

/** Runs the route of a tapped element and ends with it; a row that is swiped open closes instead. */
export async function routedElementEventHandler(element: HTMLElement, event: Event): Promise<void> {
  if (element.classList.contains('js-swiped')) return
  event.preventDefault()
  const tap = readTap(element, event)
  if (!tap) return
  logEvent('acciones', globalConfig.templates.current, { accion: tap.route })
  const action = routes.get(tap.route)
  if (action) await action(tap)
  else log(`No route "${tap.route}"`, 'routedElementEventHandler')
}

/** Nothing when the records to act on are unreadable. */
function readTap(element: HTMLElement, event: Event): Tap | undefined {
  const data = element.dataset
  const movements = readJSON(data.movements || '[]')
  const expenses = readJSON(data.expenses || '[]')
  if (!movements || !expenses) return undefined
  return {
    element,
    event,
    route: data.ruta ?? '',
    animation: data.animation,
    id: data.id,
    activeSlide: data.activeSlide,
    goto: data.goto,
    action: data.action,
    notEditable: data.noEditable === 'true',
    reportStatusId: data.reportStatusId,
    actionId: data.actionId,
    actionName: data.actionName,
    targetStatusId: data.targetStatusId,
    reportId: data.reportId,
    reportName: data.reportName,
    companyId: data.companyId,
    departmentId: data.departmentId,
    advancePaymentId: data.advancePaymentId,
    advancePaymentName: data.advancePaymentName,
    expenseId: data.idExpense,
    movements,
    expenses,
    filters: data.filters === undefined ? undefined : (readJSON(data.filters) ?? []),
    payload: data.payload === undefined ? undefined : (readJSON(data.payload) ?? {}),
  }
}
