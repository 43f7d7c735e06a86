import { failureOf, isUnanswered } from '../core/requests/answers'
import { networkInfoProvider } from '../core/requests/network_info'
import type { TextKey } from '../core/text_keys'
import { getLocalizedString } from '../ui/localization'
import { type FeedbackButton, feedbackModal } from './modals'

/** A red message at the top that leaves by itself; the body is text. */
export function showErrorToast(body: string, milliseconds = 3000): Promise<unknown> {
  return showToast({ title: getLocalizedString('lang-error'), body, background_color_class: 'bg-c-3' }, milliseconds)
}

/** Amber or green instead, or without the title of an error. */
export function showToast(
  data: { title?: string; body: string; background_color_class: string },
  milliseconds?: number,
): Promise<unknown> {
  const look = { color_class: 'color-w-0100', ...data }
  return feedbackModal('show&hide', 'no_button_feedback', 'top', look, milliseconds)
}

/** What the phone has may be old. */
export const showOutOfDate = (): void =>
  void showDialog(getLocalizedString('lang-last-sync-error'), getLocalizedString('lang-warning'))

const okButton = (): FeedbackButton => ({
  name: getLocalizedString('lang-ok'),
  event_class: 'btn-msj-cerrar',
  color: 'bg-c-1 color-0',
})

/** A list that the phone should have isn't there. */
export function adviseSynchronization(): void {
  const [title, body] = [getLocalizedString('lang-warning'), getLocalizedString('lang-last-sync-error')]
  showToast({ title, body, background_color_class: 'bg-c-2' })
}

/** A dialog with one button, which closes it unless another is given; the body is text from anywhere. */
export function showDialog(body: string, title?: string, button: Partial<FeedbackButton> = {}): Promise<unknown> {
  return feedbackModal('show', 'one_button_feedback', 'center', {
    title,
    text: body,
    button: { ...okButton(), ...button },
  })
}

/** A question, with "cancel" or another text before the button that goes on; where that one is red, cancelling is not. */
export function askBefore(
  title: string,
  body: string,
  goOn: FeedbackButton,
  cancel: TextKey = 'lang-cancel',
): Promise<unknown> {
  const cancelColor = goOn.color ? undefined : 'bg-c-3 color-w-0100'
  return feedbackModal('show', 'two_buttons_feedback', 'center', {
    title,
    body,
    buttons: [
      { name: getLocalizedString(cancel), event_class: 'btn-msj-cerrar', color: cancelColor },
      { color: 'bg-c-1 color-0', ...goOn },
    ],
  })
}

/** For what the server alone can do: whoever can't reach it is told before typing anything. */
export function canReachServer(): boolean {
  if (networkInfoProvider.isOnline()) return true
  showErrorToast(getLocalizedString('lang-online-feature-error'))
  return false
}

/** What to do about a request that failed: the line or the service may be down, else the given text says it. */
export function adviceOn(failure: unknown, otherwise: TextKey | ''): string {
  if (!networkInfoProvider.isOnline()) return getLocalizedString('lang-online-feature-error')
  return getLocalizedString(isUnanswered(failure) ? 'lang-server-unavailable' : otherwise)
}

/** What the server tells the user of a request that it refuses with a 403. */
export function reasonForRefusal(failure: unknown): string | undefined {
  const { status, answer } = failureOf(failure)
  return status === 403 ? answer?.data?.message : undefined
}
