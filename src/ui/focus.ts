/** What had the focus before a layer took it. */
const before = new WeakMap<HTMLElement, Element | null>()

/** The second tap of a hasty finger must not answer again what is on its way out. */
const hasLeft = (part: HTMLElement) => part.role === 'dialog' && !part.ariaModal

/**
 * What lies beside the topmost dialog can neither be reached by keys nor read aloud; toasts and the spinner can.
 * The page holds its layers in the order in which they lie on one another.
 */
function confine(): void {
  const top = [...document.querySelectorAll('.app > [aria-modal]')].at(-1)
  for (const part of document.querySelectorAll<HTMLElement>('.app > :not(.overlay, .overlay-loader)'))
    part.inert = hasLeft(part) || (top !== undefined && part !== top && !part.matches('.notification'))
}

/** Keeps the focus in a layer until it is left or another one opens above it. */
export function enterLayer(layer: HTMLElement): void {
  if (!layer.ariaModal) before.set(layer, document.activeElement)
  layer.role = 'dialog'
  layer.ariaModal = 'true'
  layer.ariaLabel = layer.querySelector('h1, h2, h3, p')?.textContent?.trim() ?? null
  layer.tabIndex = -1
  confine()
  if (!layer.contains(document.activeElement)) layer.focus({ preventScroll: true })
}

/** Gives the focus back, but to no text field: that would raise the keyboard. False for a layer nobody entered. */
export function leaveLayer(layer: HTMLElement): boolean {
  if (!layer.ariaModal) return false
  layer.ariaModal = null
  confine()
  const previous = before.get(layer)
  if (previous instanceof HTMLElement && previous.isConnected && !previous.matches('input, textarea'))
    previous.focus({ preventScroll: true })
  return true
}
