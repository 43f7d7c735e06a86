import { openLayers } from '../ui/open_layers'
import { part } from '../ui/page'
import { feedbackModal, isFeedbackShowing, mustBeAnswered, setFeedbackBlocking } from './modals'
import { addMenu, isAddMenuOpen, isSecondPaneShowing, pipController } from './panels'

/**
 * For who goes back: closes what lies on top, and that alone; of a sheet its second pane first. False when nothing
 * lies over the page. A dialog that wants an answer stays, and keeps everything under it open.
 */
export function closeTopmostLayer(): boolean {
  const top = openLayers().at(-1)
  if (top?.element.matches('.mensaje') && mustBeAnswered()) return true
  if (top?.element.matches('.page-in-page') && isSecondPaneShowing()) void pipController.showLeft()
  else if (top) top.close()
  else if (isAddMenuOpen()) void addMenu('hide')
  else if (isFeedbackShowing()) void feedbackModal('hide')
  else return false
  return true
}

/**
 * Closes what lies over the page, and answers its questions with no: at the end of a session, and for who goes elsewhere.
 * Brief messages leave by themselves.
 */
export function closeLayers(stays: (layer: HTMLElement) => boolean = () => false): void {
  for (const { element, close } of openLayers().reverse()) if (!stays(element)) close()
  // A dialog that had to be answered would otherwise keep the back button dead, also when it has gone already.
  if (!openLayers().some(({ element }) => element.matches('.mensaje'))) setFeedbackBlocking(false)
  if (isAddMenuOpen()) void addMenu('hide')
}

/** What the app only says can be read over any screen. */
const isMessage = (layer: HTMLElement) => layer.matches('.mensaje') && layer.querySelector('.js-message') !== null
/** Menus and calendars hold on to what they have been opened from. */
const outlivesDrawing = (layer: HTMLElement) => !layer.matches('.menu-aside, .js-context-menu, .picker')

/** For a screen that comes: what lies over the one before goes with it, or stays where that is only drawn anew. */
export const closeForScreen = (isAnother: boolean): void => closeLayers(isAnother ? isMessage : outlivesDrawing)

/** Closed layers and the header keep their content, out of sight. After a logout nothing of it may be left in the page. */
export function emptyLayers(): void {
  for (const slot of document.querySelectorAll('.miga-top-header')) slot.replaceChildren()
  for (const layer of ['.menu-aside', '.page-in-page', '.js-context-menu', '.js-fullscreen-view'])
    part(layer).replaceChildren()
  if (!isFeedbackShowing()) part('.mensaje').replaceChildren()
}
