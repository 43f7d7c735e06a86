import * as animations from '../ui/animations'
import { endOfLayer, isLayerOpen } from '../ui/open_layers'
import { loader, part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'

export interface FeedbackButton {
  name: string
  color?: string
  event_class?: string
  data_attributes?: Record<string, string | number>
}

export interface FeedbackTemplateData {
  title?: string
  /** Plain text. "one_button_feedback" alone takes markup here: the app's own, with every other text escaped. */
  body?: string
  /** The plain text of a "one_button_feedback". */
  text?: string
  background_color_class?: string
  button?: FeedbackButton | FeedbackButton[]
  buttons?: FeedbackButton[]
}

type ModalAction = animations.ModalAction

const modalIn =
  (selector: string, move: typeof animations.feedbackModal) =>
  (
    action: ModalAction,
    template?: string,
    position?: string,
    data?: FeedbackTemplateData | object,
    timeBeforeHide?: number,
    customClass?: string,
  ): Promise<unknown> => {
    const modal = part(selector)
    if (template) loadPartialTemplate(template, modal, data)
    return move(action, modal, position, timeBeforeHide, customClass)
  }

/** The same as `feedbackModal`, above an open dialog. */
export const notificationModal = modalIn('.notification', animations.notificationModal)

const inDialogLayer = modalIn('.mensaje', animations.feedbackModal)

/** The user has a dialog before them that they have not answered: nothing takes its place by itself. */
export const isAsking = (): boolean => isLayerOpen(part('.mensaje'))

/**
 * The one dialog layer: toasts ("show&hide"), dialogs ("show"), any partial. Resolves when the movement has ended. A toast
 * can come late, of something else than what the open dialog is about, and shows above that.
 */
export const feedbackModal: typeof inDialogLayer = (action, template, position, ...more) =>
  action === 'show&hide' && template === 'no_button_feedback' && isAsking()
    ? notificationModal(action, template, 'top', ...more)
    : inDialogLayer(action, template, position, ...more)

/** Makes a button the one that goes on. Its own class names the question. */
export const accepting = (button: FeedbackButton): FeedbackButton => ({
  ...button,
  event_class: `js-go-on ${button.event_class ?? ''}`,
})

/** The buttons with which users have gone on from a question. */
const accepted = new WeakSet<Element>()

export function goOn(button: HTMLElement): void {
  accepted.add(button)
  void feedbackModal('hide')
}

/**
 * Asks with a dialog, and tells whether its user goes on with the button "js-go-on". False when it leaves in any other way:
 * with Back, with the session, for another dialog or for what a link opens.
 */
export async function asksWith(template: string, data: object): Promise<boolean> {
  // Under it nobody could answer.
  loader('hide')
  const dialog = part('.mensaje')
  void feedbackModal('show', template, 'center', data)
  const button = dialog.querySelector('.js-go-on')
  await endOfLayer(dialog)
  return button !== null && accepted.has(button)
}

/** Whatever waits for the answer can still be given up. */
export const isQuestionOpen = (): boolean => isAsking() && part('.mensaje').querySelector('.js-go-on') !== null

/** The texts to accept at the sign-up. */
export function popTycModal(action: 'show' | 'hide', template?: string, position?: string): Promise<unknown> {
  const modal = part('.js-pop-tyc-modal')
  if (template) loadPartialTemplate(template, modal, {})
  return animations.popTycModal(action, modal, position)
}

export const isFeedbackShowing = (): boolean => document.body.hasAttribute('data-feedback-modal')
export const isFeedbackBlocking = (): boolean => document.body.hasAttribute('data-feedback-modal-blocking')

/** The open dialog leaves only with one of its buttons. */
export const mustBeAnswered = (): boolean => isFeedbackBlocking() && isAsking()

/** While it blocks, the hardware back button leaves the dialog open; hiding the dialog doesn't end that. */
export function setFeedbackBlocking(isBlocking: boolean): void {
  if (isBlocking) document.body.setAttribute('data-feedback-modal-blocking', 'showing')
  else document.body.removeAttribute('data-feedback-modal-blocking')
}
