import { logError } from '../core/logging'
import {
  feedbackModal,
  isAnswerAwaited,
  isFeedbackShowing,
  isPopTycModalShowing,
  popTycModal,
  setFeedbackBlocking,
} from './modals'
import {
  addMenu,
  contextMenu,
  fullscreenView,
  isAddMenuOpen,
  isContextMenuShowing,
  isFullScreenViewShowing,
  isPageInPageShowing,
  pageInPage,
} from './panels'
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

/** For a screen that nobody on the page has asked for: nothing may lie over it that belongs to another. */
export function closeLayers(): void {
  if (isPageInPageShowing()) pageInPage('hide')
  // A dialog that had to be answered would otherwise keep the back button dead, also when it has gone already.
  setFeedbackBlocking(false)
  if (isFeedbackShowing()) feedbackModal('hide')
  if (isContextMenuShowing()) contextMenu('hide', 'top')
  if (isPopTycModalShowing()) popTycModal('hide')
  if (isAddMenuOpen()) addMenu('hide')
  if (isFullScreenViewShowing()) fullscreenView('hide', 'down')
}
