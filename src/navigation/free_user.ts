import { globalConfig } from '../core/config/global'
import { sessionAtWork } from '../core/session_at_work'
import { openLayers } from '../ui/open_layers'
import { currentPage, isInFront, isLoaderShowing } from '../ui/page'
import { isWaiting } from './cover'
import { isFeedbackShowing } from './modals'
import { isAddMenuOpen, isPageInPageShowing } from './panels'
import { screenNamed } from './screen_table'

export const isFormInFront = (): boolean => [...currentPage().querySelectorAll('form, [data-form]')].some(isInFront)

const isHeldUp = () => isWaiting() || isLoaderShowing()

/** They have something to read or to answer, or wait for something, which can end in a question. */
export const isOccupied = (): boolean => isFeedbackShowing() || isHeldUp()

/** They are at a form, in a sheet or not, or on the way to one, which can begin at the camera. */
export const isEntering = (): boolean =>
  isFormInFront() || isPageInPageShowing() || screenNamed(globalConfig.templates.current).enters !== undefined

/** What they have opened, ticked or swiped aside on the screen: a new drawing would lose it. */
const inUse = '[aria-expanded="true"], .tick-box:checked, .js-swiped'

/** They enter something, or choose. */
const isAtWork = () =>
  isEntering() ||
  isAddMenuOpen() ||
  openLayers().some(({ element }) => !element.matches('.mensaje')) ||
  currentPage().querySelector(inUse) !== null

const pause = () => new Promise((resolve) => setTimeout(resolve, 200))

/**
 * What the app does by itself comes when its user is free for it; the wait ends with their session, too. Whoever shows
 * something then does so at once: somebody else may be waiting. What answers them waits for as long as they are `isOccupied`.
 */
export async function userIsFree(keepsThem = () => isOccupied() || isAtWork()): Promise<void> {
  const session = sessionAtWork()
  while (keepsThem() && !session.aborted) {
    await pause()
    // Between two questions that follow one another nothing shows for a moment.
    if (!keepsThem()) await pause()
  }
}

/** The same for a new drawing of the screen: what they read lies over it. */
export const screenIsFree = (): Promise<void> => userIsFree(() => isHeldUp() || isAtWork())
