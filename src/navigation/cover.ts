import { doubleTapTime, holdPage, releasePage } from '../ui/open_layers'
import { isLoaderShowing, loader, part } from '../ui/page'
import { explainFailure } from './missing_code'

/** Waits shorter than this show no loader: it would only flash. */
const patience = 200

let shield: HTMLElement | undefined
let wait: ReturnType<typeof setTimeout> | undefined
let lifting: ReturnType<typeof setTimeout> | undefined
let isCovered = false
let coveredAt = 0
/** The page takes no tap before. */
let openFrom = 0

/**
 * Keeps the second tap of a hasty finger from the page while what the first one asked for comes. The
 * shield stays in the page: to add and remove it each time, the browser would lay out everything anew. What stands at once,
 * like a screen that comes without a movement, would get that tap: `isNewScreen` keeps it away there too.
 */
export function cover(isNewScreen = false): void {
  if (!shield?.isConnected) {
    shield = document.createElement('div')
    shield.className = 'overlay'
    shield.style.background = 'none'
    part('.global-content').append(shield)
  }
  shield.style.pointerEvents = 'auto'
  clearTimeout(lifting)
  if (!isCovered) coveredAt = performance.now()
  isCovered = true
  if (isNewScreen) openFrom = coveredAt + doubleTapTime
  holdPage()
}

export function uncover(): void {
  isCovered = false
  clearTimeout(lifting)
  const rest = openFrom - performance.now()
  if (rest > 0) lifting = setTimeout(lift, rest)
  else lift()
  releasePage()
}

function lift(): void {
  if (shield) shield.style.pointerEvents = 'none'
}

/** Covers the page until something is there that the user has asked for, with the loader when it takes long. */
export function beginWait(): void {
  cover()
  clearTimeout(wait)
  wait = setTimeout(() => isLoaderShowing() || loader('show'), patience)
}

export const isWaiting = (): boolean => wait !== undefined

/** Hides the loader, whoever has shown it. The cover stays until the new screen stands: `uncover` takes it away. */
export function endWait(): void {
  clearTimeout(wait)
  wait = undefined
  loader('hide')
}

let isTapped = false

/** Starts what a tap asks for. */
export function startTapped<T>(work: () => T): T {
  isTapped = true
  try {
    return work()
  } finally {
    isTapped = false
  }
}

/** Covers the page while the code behind a tap is on its way, and tells when it can't be had. */
export async function coverWhile(arrival: Promise<unknown>): Promise<void> {
  // What the app has begun by itself keeps nobody waiting. A wait that is on already is ended by whoever began it.
  if (!isTapped || isWaiting() || isLoaderShowing()) return
  beginWait()
  try {
    await arrival
  } catch (error) {
    explainFailure(error)
  }
  endWait()
  uncover()
}
