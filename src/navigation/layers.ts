import { logError } from '../core/logging'
import { feedbackModal, isAnswerAwaited, isFeedbackShowing } from './modals'
import { fullscreenView, isFullScreenViewShowing, isPageInPageShowing, pageInPage } from './panels'
import { closePicker } from './pickers'
import { isSideMenuOpen, sideMenu } from './side_menu'

/**
 * For who goes back: closes what lies over the page. False when nothing does; a dialog that wants an answer stays
 * and keeps everything under it open.
 */
export function closeTopmostLayer(): boolean {
  if (closePicker()) return true
  if (isSideMenuOpen()) sideMenu('close').catch((error) => logError(error, 'main.onBackKeyDown.1'))
  else if (isAnswerAwaited()) return true
  else if (isPageInPageShowing()) pageInPage('hide')
  else if (isFeedbackShowing()) feedbackModal('hide')
  else if (isFullScreenViewShowing()) fullscreenView('hide', 'down')
  else return false
  return true
}
