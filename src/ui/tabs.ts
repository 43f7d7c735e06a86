import { globalConfig } from '../core/config/global'
import { logEvent } from '../core/logging'
import { loadGestures } from './gestures'

/** A finger that lifts sooner than this many pixels from where it touched hasn't swiped. */
const shortestSwipe = 50

/**
 * Tabs and the panel that shows what belongs to one of them: a tap chooses it, an arrow key, or a swipe over the panel,
 * unless swipes there mean something else and none is given.
 */
export async function initTabs(
  tabs: HTMLElement,
  panel: HTMLElement | null,
  show: (tab: HTMLElement) => void,
): Promise<void> {
  const all = [...tabs.querySelectorAll<HTMLElement>('.tab')]
  const active = () => all.findIndex((tab) => tab.ariaSelected === 'true')
  const choose = (index: number) => {
    const chosen = all[index]
    if (!chosen || index === active()) return
    for (const tab of all) {
      tab.ariaSelected = String(tab === chosen)
      tab.tabIndex = tab === chosen ? 0 : -1
    }
    const { content } = chosen.dataset
    if (content) logEvent('swiper', globalConfig.templates.current, { swiper: content })
    show(chosen)
  }
  tabs.onclick = ({ target }) => choose(all.findIndex((tab) => tab.contains(target as Node)))
  tabs.onkeydown = ({ key }) => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[key]
    if (!step) return
    choose(active() + step)
    all[active()]?.focus()
  }
  if (!panel) return
  const { DragGesture } = await loadGestures()
  new DragGesture(
    panel,
    ({ last, movement: [distance] }) => {
      if (last && Math.abs(distance) >= shortestSwipe) choose(active() - Math.sign(distance))
    },
    { axis: 'x' },
  )
}
