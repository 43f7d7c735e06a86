/** The fixed parts of the page around the screens: loading overlay, dimming layers, header, action bar. */
import { globalConfig } from '../core/config/global'
import { getLocalizedString } from './localization'
import { animateActionBar, animateHeader, hideAnyShowingFooter, showFooter } from './movement/bars'

/** A fixed part of the page. */
export function part(selector: string): HTMLElement {
  const found = document.querySelector<HTMLElement>(selector)
  if (!found) throw new Error(`The page has no ${selector}`)
  return found
}

/** The section that shows the screen on display. */
export const currentPage = (): HTMLElement => part('.data-contenido.current')
/** The hidden section that the next screen is drawn into. */
export const nextPage = (): HTMLElement => part('.data-contenido.next')

/** What screens hold that have made way for others. While they move out it can still be seen. */
const left = new WeakSet<Element>()

/** From here on the screen on display is none that an answer could count on. */
export function leaveScreen(): void {
  for (const one of currentPage().children) left.add(one)
}

/** Whether its user still has an element before them: an answer may come when they have gone on. */
export const isInFront = (element: Element): boolean =>
  element.isConnected && !left.has(element.closest('.data-contenido > *') ?? element)

/** Whether an element takes up room, in sight or not. */
export const isShown = (element: Element): boolean => element.getClientRects().length > 0

/** Tells later whether the screen still stands that is on display now. */
export function watchScreen(): () => boolean {
  const screen = currentPage().firstElementChild
  return () => screen !== null && isInFront(screen)
}

/** Waits that end sooner are over before they could be heard. */
const silence = 400
let toSay: ReturnType<typeof setTimeout>

/** A screen reader tells what changes in a part that it knows: the text comes once the layer is there. */
function sayLoading(isShowing: boolean): void {
  clearTimeout(toSay)
  const says = part('.js-loader-says')
  if (!isShowing) says.textContent = ''
  else if (!says.textContent)
    toSay = setTimeout(() => says.replaceChildren(getLocalizedString('lang-loading')), silence)
}

/** The last call wins: nothing counts how often it was shown, and nothing hides it by itself. */
export function loader(action: 'show' | 'showOnTop' | 'hide' | 'show_msg', message = ''): void {
  const layer = part('.overlay-loader')
  const messageBlock = part('.js-loader-msg')
  if (action === 'show_msg') {
    part('.js-loader-msg p').textContent = message
    messageBlock.classList.remove('display-n')
  } else if (action === 'hide') {
    layer.classList.add('visibility-h', 'opacity-00')
    layer.classList.remove('zindex-100')
    sayLoading(false)
  } else {
    messageBlock.classList.add('display-n')
    if (action === 'showOnTop') layer.classList.add('zindex-100')
    layer.classList.remove('visibility-h', 'opacity-00')
    sayLoading(true)
  }
}

export const isLoaderShowing = (): boolean => !part('.overlay-loader').classList.contains('visibility-h')

/** The dimming layer "overlay-" and the name. */
export function overlay(action: 'show' | 'hide', name: string): void {
  const { classList } = part(`.overlay-${name}`)
  if (action === 'show') classList.remove('visibility-h', 'opacity-00')
  else classList.add('visibility-h', 'opacity-00')
}

const isHidden = (bar: HTMLElement) => bar.classList.contains('notvisible')

export async function showHeader(): Promise<void> {
  const header = part('.header')
  if (isHidden(header)) await animateHeader(header, 'show')
}

export async function hideHeader(): Promise<void> {
  const header = part('.header')
  if (!isHidden(header)) await animateHeader(header, 'hide')
}

/** The block of the action bar that belongs to a screen. */
function footerOf(template: string): string {
  const { footer } = globalConfig.ux
  return (footer[template] ?? footer.default ?? 'none').split(':')[0] as string
}

/** Brings in the screen's block of the action bar; a screen without one leaves the bar as it is. */
export async function showActionBar(template: string): Promise<void> {
  const footer = footerOf(template)
  if (footer === 'none') return
  const bar = part('.action-area')
  if (isHidden(bar)) return animateActionBar(bar, 'show', footer)
  hideAnyShowingFooter()
  showFooter(footer)
}

/** Takes the action bar away, unless the screen shows the same block. */
export async function hideActionBar(template: string): Promise<void> {
  const bar = part('.action-area')
  if (isHidden(bar)) return
  const showing = [...bar.querySelectorAll<HTMLElement>('[data-footer]:not(.display-n)')].pop()
  if (showing && showing.dataset.footer === footerOf(template)) return
  await animateActionBar(bar, 'hide')
}

/** After a change of screen: a hidden, empty page for the next one takes the place of the page that left. */
export function resetPage(outgoing: HTMLElement, incoming: HTMLElement): void {
  // A new element: the old one would stay scrolled, and bringing it back to its top takes a layout.
  const empty = outgoing.cloneNode() as HTMLElement
  empty.ariaLabel = null
  empty.inert = incoming.inert
  outgoing.replaceWith(empty)
  swapRoles([empty], [incoming], 'current', 'next')
}

/** The same for the slots of the title; they keep their texts. */
export function resetMiga(outgoing: Iterable<HTMLElement>, incoming: Iterable<HTMLElement>): void {
  swapRoles(outgoing, incoming, 'miga-current', 'miga-next')
}

function swapRoles(outgoing: Iterable<HTMLElement>, incoming: Iterable<HTMLElement>, shown: string, hidden: string) {
  const left = [...outgoing]
  const arrived = [...incoming]
  for (const element of left) {
    element.classList.remove(shown)
    element.classList.add(hidden, 'display-n')
    element.removeAttribute('style')
  }
  for (const element of arrived) {
    element.classList.remove(hidden, 'display-n')
    element.classList.add(shown)
    element.removeAttribute('style')
  }
}

const sides = ['top', 'bottom', 'left', 'right']

/** An element's inline offset in whole pixels; NaN without one, 0 for anything that is no side. */
export const getElementPosition = (element: HTMLElement, side: string): number =>
  sides.includes(side) ? Number.parseInt(element.style.getPropertyValue(side), 10) : 0

export function setElementPosition(element: HTMLElement, side: string, pixels: number): void {
  if (sides.includes(side)) element.style.setProperty(side, `${pixels}px`)
}
