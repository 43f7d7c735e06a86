import { late } from '../core/late'

const TAP_THRESHOLD = 5
const TAP_WINDOW_MS = 2000

const { open } = late(() => import('./menu'))

let tapCount = 0
let tapTimer: ReturnType<typeof setTimeout> | undefined

/** Five quick taps on the middle of the header open the menu, on every screen. */
export function init(): void {
  // First of all, so that the tap that opens the menu does nothing else.
  document.addEventListener('click', countTap, { capture: true })
  // For the console.
  Object.assign(globalThis, { devMenu: { init, open } })
}

function countTap(event: MouseEvent): void {
  if (!(event.target as Element).closest('.header-tools-c')) return
  tapCount += 1
  if (tapCount === 1) tapTimer = setTimeout(startAnew, TAP_WINDOW_MS)
  if (tapCount < TAP_THRESHOLD) return
  event.stopPropagation()
  clearTimeout(tapTimer)
  startAnew()
  void open()
}

function startAnew(): void {
  tapCount = 0
}
