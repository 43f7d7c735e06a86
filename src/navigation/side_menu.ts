import { globalConfig } from '../core/config/global'
import { logError } from '../core/logging'
import * as animations from '../ui/animations'
import { getLocalizedString } from '../ui/localization'
import { part } from '../ui/page'
import { appStatusManager } from '../ui/status_store'
import { type EventRow, tap, uncancelledTap } from './events'
import { sideMenuSockets } from './side_menu_sockets'

export async function sideMenu(action: 'open' | 'close'): Promise<void> {
  const menu = part('.menu-aside')
  menu.ariaLabel = getLocalizedString('lang-menu')
  await animations.sideMenu(part('.global-content'), menu, action)
}

export const isSideMenuOpen = (): boolean => document.body.hasAttribute('data-open-aside')

export const sideMenuController = { ...sideMenuSockets, highlightOption }

/** Marks the entry of a screen that doesn't draw the menu itself. */
function highlightOption(route: string): void {
  for (const entry of document.querySelectorAll<HTMLElement>('.menu-aside .tap-menu-nav'))
    markCurrent(entry, entry.dataset.ruta === route)
}

function markCurrent(entry: Element, isCurrent: boolean): void {
  entry.classList.toggle('font-weight-b', isCurrent)
  if (isCurrent) entry.setAttribute('aria-current', 'page')
  else entry.removeAttribute('aria-current')
}

export const sideMenuEvents: EventRow[] = [
  ['.open-aside, .overlay-nav', tap, sideMenuEventHandler],
  ['.on-menu-lateral-accordion-toggle-pressed', uncancelledTap, onLateralMenuAccordionTogglePressed],
  ['.js-menu-click', 'click touchend', onMenuClick],
]

async function sideMenuEventHandler(_element: HTMLElement, event: Event): Promise<void> {
  event.stopImmediatePropagation()
  const { ux } = globalConfig
  if (ux.animating) return
  ux.animating = true
  const closes = isSideMenuOpen()
  try {
    await sideMenu(closes ? 'close' : 'open')
  } catch (error) {
    logError(error, closes ? 'SIDE_MENU_HANDLER_ERROR' : 'SIDE_MENU_EVENT_HANDLER_ERROR')
  } finally {
    ux.animating = false
  }
}

/** The entry's own route comes first and cancels what it takes for a tap; the rest is scrolling. */
function onMenuClick(tapped: HTMLElement, event: Event): void {
  if (!event.defaultPrevented) return
  for (const entry of document.querySelectorAll('.menu-aside .tap-menu-nav')) markCurrent(entry, entry === tapped)
}

function onLateralMenuAccordionTogglePressed(header: HTMLElement): void {
  const id = header.dataset.subMenu ?? ''
  const container = document.getElementById(id)
  if (!container) return
  const isOpen = handleAccordionEffect(container, header.querySelector('.rotate-chevron'))
  header.setAttribute('aria-expanded', String(isOpen))
  appStatusManager.setStatus({ isOpen }, `side-menu.${id}`)
}

/** Opens or closes what an accordion's header hides; true when it is open now. */
export function handleAccordionEffect(container: Element, arrow?: Element | null): boolean {
  const isOpen = container.classList.toggle('accordion-open')
  arrow?.classList.toggle('rotated-90-deg', isOpen)
  return isOpen
}
