import { logError } from '../core/logging'
import { failureOf, isTold } from '../core/requests/answers'
import { sessionAtWork } from '../core/session_at_work'
import type { TextKey } from '../core/text_keys'
import { getLocalizedString } from '../ui/localization'
import { loader, watchScreen } from '../ui/page'
import { bringIntoLine } from './bring_into_line'
import { isWaiting } from './cover'
import { adviceOn, askBefore, showDialog } from './feedback'
import { app_history } from './history'
import { feedbackModal, isFeedbackShowing } from './modals'
import { isPageInPageShowing, pageInPage } from './panels'

/** One of the user's own records that the server deletes before the phone does. */
interface Deletion {
  id: string
  request: () => Promise<unknown>
  /** Takes it out of the phone's lists. */
  forget: () => Promise<unknown>
  /** The key of the text for a failure without a reason. */
  problem: TextKey
  errorTag: string
}

/** Asks in a dialog whose red button runs the route. */
export const askBeforeDeletion = (title: TextKey, body: TextKey, ruta: string, id: string): Promise<unknown> =>
  askBefore(getLocalizedString(title), getLocalizedString(body), {
    name: getLocalizedString('lang-ok'),
    data_attributes: { ruta, id },
    color: 'bg-c-3 color-w-0100',
  })

/** Deletes a record, and leaves the screen that shows it. */
export async function deleteRecord({ id, request, forget, problem, errorTag }: Deletion): Promise<void> {
  if (isFeedbackShowing()) void feedbackModal('hide')
  const [session, isSameScreen] = [sessionAtWork(), watchScreen()]
  loader('showOnTop')
  try {
    await request()
  } catch (failure) {
    if (isTold(failure)) return
    // It is gone already when an earlier answer was lost.
    if (failureOf(failure).status !== 404) {
      logError(failure, errorTag)
      loader('hide')
      if (!session.aborted) void showDialog(adviceOn(failure, problem), getLocalizedString('lang-error'))
      return
    }
  }
  if (session.aborted) return
  await bringIntoLine(forget, errorTag)
  // The user is on the way to another screen.
  if (session.aborted || isWaiting()) return
  if (isSameScreen() && isPageInPageShowing()) await pageInPage('hide')
  const isOnScreen = app_history.history.at(-1)?.params.includes(id)
  if (isOnScreen) app_history.goBack(true)
  else app_history.reloadList(isSameScreen())
}
