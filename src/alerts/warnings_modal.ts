import { logError } from '../core/logging'
import { type FeedbackButton, feedbackModal, isFeedbackShowing, setFeedbackBlocking } from '../navigation/modals'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'

export interface Warning {
  /** True: nobody can go on. */
  blocking?: boolean
  text: string
  /** Which of several records it is about. */
  name?: string
}

/** The classes whose handlers answer the modal's buttons. */
export interface WarningButtons {
  goOn?: string
  /** Closes the modal unless another is given. */
  back?: string
}

const backButton = (event_class = 'btn-msj-cerrar'): FeedbackButton => ({
  name: getLocalizedString('lang-back'),
  event_class,
  color: 'bg-c-3 color-w-0100',
})

/** The back button of the phone leaves it open as well. */
export const showBlockingWarning = (warnings: Warning[], back?: string): Promise<void> =>
  showFeedbackModal(true, warnings, [backButton(back)])

/** The button that goes on repeats what the warnings have interrupted; `id` says for which record. */
export function showNonBlockingWarning(warnings: Warning[], id: string, { goOn, back }: WarningButtons): Promise<void> {
  const name = getLocalizedString('lang-continue')
  const button = { name, event_class: goOn, color: 'bg-c-1 color-0', data_attributes: { id } }
  return showFeedbackModal(false, warnings, [backButton(back), button])
}

async function showFeedbackModal(blocking: boolean, warnings: Warning[], buttons: FeedbackButton[]): Promise<void> {
  const data = { title: getLocalizedString('lang-warning'), blocking, warnings, buttons }
  try {
    const shown = feedbackModal('show', 'warnings_feedback_modal', 'center', data)
    // Only once the dialog is there: without its buttons, nothing would bring the back button to life again.
    if (blocking) setFeedbackBlocking(true)
    await shown
  } catch (error) {
    logError(error, 'save_ticket_checking_warning_error')
  }
  loader('hide')
}

let _acceptApiWarningsCallback: (() => unknown) | undefined

/** Shows warnings, and calls `goOn` if the user goes on all the same. */
export function askToGoOn(warnings: Warning[], id: string, goOn: () => unknown): Promise<void> {
  _acceptApiWarningsCallback = goOn
  return showNonBlockingWarning(warnings, id, { goOn: 'accept-api-warnings' })
}

export async function acceptApiWarningsHandler(): Promise<void> {
  if (isFeedbackShowing()) void feedbackModal('hide')
  const goOn = _acceptApiWarningsCallback
  _acceptApiWarningsCallback = undefined
  try {
    await goOn?.()
  } catch (error) {
    logError(error, 'ACCEPT_API_WARNINGS_ERROR')
  }
}
