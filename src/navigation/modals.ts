export interface FeedbackButton {
  name: string
  color?: string
  event_class?: string
  data_attributes?: Record<string, string | number>
}

export interface FeedbackTemplateData {
  title?: string
  body?: string
  background_color_class?: string
  color_class?: string
  button?: FeedbackButton | FeedbackButton[]
  buttons?: FeedbackButton[]
}

export type ModalAction = 'show' | 'hide' | 'show&hide'

/** The one dialog layer: toasts ("show&hide"), dialogs ("show"), any partial. Resolves when the movement has ended. */
export function feedbackModal(
  _action: ModalAction,
  _template?: string,
  _position?: string,
  _data?: FeedbackTemplateData | object,
  _timeBeforeHide?: number,
  _customClass?: string,
): Promise<unknown> {
  throw new Error('unbuilt')
}
/** The same above an open dialog. */
export function notificationModal(
  _action: ModalAction,
  _template?: string,
  _position?: string,
  _data?: FeedbackTemplateData | object,
  _timeBeforeHide?: number,
  _customClass?: string,
): Promise<unknown> {
  throw new Error('unbuilt')
}
export function popTycModal(_action: 'show' | 'hide', _template?: string, _position?: string): Promise<unknown> {
  throw new Error('unbuilt')
}
export const isFeedbackShowing = (): boolean => document.body.hasAttribute('data-feedback-modal')
export const isFeedbackBlocking = (): boolean => document.body.hasAttribute('data-feedback-modal-blocking')
export const isPopTycModalShowing = (): boolean => document.body.hasAttribute('data-pop-tyc-modal')
export function setFeedbackBlocking(_isBlocking: boolean): void {
  throw new Error('unbuilt')
}
export function successNotificationMessage(_langKey: string): void {
  throw new Error('unbuilt')
}
export function errorMessage(_langKey: string): void {
  throw new Error('unbuilt')
}
export function showGenericErrorModal(_langKey?: string): void {
  throw new Error('unbuilt')
}
