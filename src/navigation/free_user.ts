import { sessionAtWork } from '../core/session_at_work'
import { isLoaderShowing } from '../ui/page'
import { isWaiting } from './cover'
import { isFeedbackShowing } from './modals'

/** They have something to read or to answer, or wait for something, which can end in a question. */
const isOccupied = () => isFeedbackShowing() || isWaiting() || isLoaderShowing()

const pause = () => new Promise((resolve) => setTimeout(resolve, 200))

/**
 * What the app does by itself comes when its user is free for it; the wait ends with their session, too. Whoever shows
 * something then does so at once: somebody else may be waiting.
 */
export async function userIsFree(isBusy = isOccupied): Promise<void> {
  const session = sessionAtWork()
  while (isBusy() && !session.aborted) {
    await pause()
    // Between two questions that follow one another nothing shows for a moment.
    if (!isBusy()) await pause()
  }
}
