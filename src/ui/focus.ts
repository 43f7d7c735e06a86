interface OpenLayer {
  layer: HTMLElement
  /** What had the focus before. */
  before: Element | null
}

const open: OpenLayer[] = []

/** What lies beside a dialog can neither be reached by keys nor read aloud; toasts and the spinner can. */
function confine(): void {
  const top = open.at(-1)?.layer
  for (const part of document.querySelectorAll<HTMLElement>('.app > :not(.overlay, .overlay-loader, .notification)'))
    part.inert = top !== undefined && part !== top
}

/** Keeps the focus in a layer until it is left or another one opens above it. */
export function enterLayer(layer: HTMLElement): void {
  if (!open.some((entry) => entry.layer === layer)) open.push({ layer, before: document.activeElement })
  layer.setAttribute('role', 'dialog')
  layer.setAttribute('aria-modal', 'true')
  layer.setAttribute('aria-label', layer.querySelector('h1, h2, h3')?.textContent?.trim() ?? '')
  layer.tabIndex = -1
  confine()
  if (!layer.contains(document.activeElement)) layer.focus({ preventScroll: true })
}

/** Gives the focus back, but to no text field: that would raise the keyboard. False for a layer nobody entered. */
export function leaveLayer(layer: HTMLElement): boolean {
  const index = open.findIndex((entry) => entry.layer === layer)
  if (index < 0) return false
  const before = open[index]?.before
  open.splice(index, 1)
  confine()
  if (before instanceof HTMLElement && before.isConnected && !before.matches('input, textarea'))
    before.focus({ preventScroll: true })
  return true
}
