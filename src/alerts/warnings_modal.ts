import { logError } from '../core/logging'
import { accepting, asksWith, type FeedbackButton, feedbackModal, setFeedbackBlocking } from '../navigation/modals'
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

/** Shows warnings, and tells whether the user goes on all the same. A class of the button names the question. */
export async function asksToGoOn(warnings: Warning[], event_class = 'accept-api-warnings'): Promise<boolean> {
  if (warnings.some(({ blocking }) => blocking === true)) {
    await showBlockingWarning(warnings)
    return false
  }
  const goOn = { name: getLocalizedString('lang-continue'), event_class, color: 'bg-c-1 color-0' }
  const buttons = [backButton(), accepting(goOn)]
  try {
    return await asksWith('warnings_feedback_modal', { title: getLocalizedString('lang-warning'), warnings, buttons })
  } catch (error) {
    logError(error, 'save_ticket_checking_warning_error')
    return false
  }
}
