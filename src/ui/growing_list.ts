import { logError } from '../core/logging'
import { getLocalizedString } from './localization'

/** After a failure the user's next scroll tries again, but not the one that the list causes by getting shorter, in ms. */
const restAfterFailure = 1000

/** Screens that lie ready below the one in sight: few as long as nobody scrolls, enough for a quick finger after that. */
const [atRest, onTheMove] = [0.5, 2]

/**
 * Lets a list grow as its user gets near the end of the area that scrolls: thousands of rows at once would keep an old
 * phone busy. `grow` adds some and tells whether there are more; while it waits for them, a note below the list says so.
 */
export function growWhenNear(area: HTMLElement, list: HTMLElement, grow: () => boolean | Promise<boolean>): void {
  let isGrowing = false
  let restsUntil = 0
  let ready = atRest
  const isNear = () => area.clientHeight > 0 && area.scrollTop + (1 + ready) * area.clientHeight >= area.scrollHeight
  // It looks at once, and when the phone is turned: all that is drawn may be in sight then, and nobody could scroll on.
  const sight = new ResizeObserver(() => void look())
  const end = () => {
    area.removeEventListener('scroll', onScroll)
    sight.disconnect()
  }
  function onScroll(): void {
    ready = onTheMove
    void look()
  }
  async function look(): Promise<void> {
    if (!list.isConnected) return end()
    if (isGrowing || Date.now() < restsUntil) return
    isGrowing = true
    try {
      while (list.isConnected && isNear()) if (!(await announced(list, grow()))) return end()
    } catch (error) {
      logError(error, 'GROWING_LIST_ERROR')
      restsUntil = Date.now() + restAfterFailure
    } finally {
      isGrowing = false
    }
  }
  area.addEventListener('scroll', onScroll)
  // A scroll bar that appears changes nothing of this box.
  sight.observe(area, { box: 'border-box' })
}

/** Rows that are here already come without a word. */
function announced<Result>(list: HTMLElement, arrival: Result | Promise<Result>): Result | Promise<Result> {
  if (!(arrival instanceof Promise)) return arrival
  const note = document.createElement('p')
  note.className = 'list-note js-loading-more'
  note.textContent = `${getLocalizedString('lang-loading')}...`
  list.after(note)
  return arrival.finally(() => note.remove())
}
