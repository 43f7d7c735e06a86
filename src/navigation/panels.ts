/** The layers over a page: the sheet from below, the context menu, the add menu, the full-screen view. */
import { logError } from '../core/logging'
import * as animations from '../ui/animations'
import { enterLayer, focusLayer, isLayerOpen, leaveLayer } from '../ui/open_layers'
import { part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { feedbackModal } from './modals'
import { watchVisit } from './visits'

export const pageInPage = (action: 'show' | 'hide'): Promise<unknown> =>
  animations.pageInPage(part('.page-in-page'), action)

export const isPageInPageShowing = (): boolean => document.body.hasAttribute('data-page-in-page')

/** Closes a dialog and leaves the sheet under it open. */
export function closeTopmostContainer(): void {
  if (isLayerOpen(part('.mensaje'))) feedbackModal('hide')
  else pageInPage('hide')
}

/**
 * Draws a template over the form that it is to fill: into the sheet, or into a dialog above it when the form lies in the
 * sheet itself. Gives the place.
 */
export function openAboveForm(template: string, data: object): HTMLElement {
  if (isPageInPageShowing()) {
    feedbackModal('show', template, 'center', data)
    return part('.mensaje')
  }
  const sheet = part('.page-in-page')
  loadPartialTemplate(template, sheet, data)
  pageInPage('show')
  return sheet
}

export const contextMenu = (action: 'show' | 'hide', position: string): Promise<unknown> =>
  animations.contextMenu(action, part('.js-context-menu'), position)

export const isContextMenuShowing = (): boolean => document.body.hasAttribute('data-context-menu')

export async function hideContextMenuAndShowPageInPage(eventKey: string): Promise<void> {
  const isWanted = watchVisit()
  try {
    if (isContextMenuShowing()) await contextMenu('hide', 'top')
    else if (isPageInPageShowing()) return
    if (isWanted()) await pageInPage('show')
  } catch (error) {
    logError(error, `events.${eventKey}`)
  }
}

/** The ways of making an expense, in the footer of the home screen. */
export const addMenu = (action: 'show' | 'hide'): Promise<unknown> =>
  animations.addMenu(part('[data-footer="add"] .add-button'), part('.menu-add'), action)

export const isAddMenuOpen = (): boolean => document.body.hasAttribute('data-add-menu')

const DURATION_SLIDE = 600

/** Brings the view over the whole screen from below; the body keeps the direction that hides it. */
export async function fullscreenView(
  action: 'show' | 'hide',
  _direction: string,
  template?: string,
  data?: unknown,
): Promise<void> {
  const view = part('.js-fullscreen-view')
  if (template) loadPartialTemplate(template, view, data)
  if (action === 'show') {
    document.body.dataset.fullscreenView = 'down'
    enterLayer(view, () => fullscreenView('hide', 'down'))
    view.classList.remove('display-n')
    focusLayer(view)
    await animations.slide(view, 'portrait', DURATION_SLIDE, '100%', '0%')
  } else {
    delete document.body.dataset.fullscreenView
    leaveLayer(view)
    await animations.slide(view, 'portrait', DURATION_SLIDE, '0%', '100%')
    // It may have been opened again meanwhile.
    if (!isLayerOpen(view)) view.classList.add('display-n')
  }
}

export const isFullScreenViewShowing = (): boolean => document.body.hasAttribute('data-fullscreen-view')

/** Whether the sheet shows its second pane, as a rule a selector for a field of the first. */
export const isSecondPaneShowing = (): boolean =>
  document.querySelector<HTMLElement>('.page-in-page .js-right-container')?.inert === false

/** Slides the sheet's two panes so that the wanted one stands in it, with its header. */
async function showPane(wanted: 'left' | 'right'): Promise<void> {
  const [left, right] = [part('.page-in-page .js-left-container'), part('.page-in-page .js-right-container')]
  const isRight = wanted === 'right'
  // It stands there or is on its way: a second tap would send it off again.
  if (right.inert !== isRight) return
  // What is out of sight answers neither keys nor a second tap.
  left.inert = isRight
  right.inert = !isRight
  await Promise.all([
    animations.slide(left, 'landscape', DURATION_SLIDE, isRight ? '0%' : '-100%', isRight ? '-100%' : '0%'),
    animations.slide(right, 'landscape', DURATION_SLIDE, isRight ? '100%' : '0%', isRight ? '0%' : '100%'),
  ])
  part('.page-in-page .js-left-header').classList.toggle('display-n', isRight)
  part('.page-in-page .js-right-header').classList.toggle('display-n', !isRight)
  part(`.page-in-page .js-${wanted}-header button`).focus()
}

export const pipController = {
  async showRight(callback?: () => void): Promise<void> {
    try {
      await showPane('right')
      callback?.()
    } catch (error) {
      logError(error, 'PAGE_IN_PAGE_SHOW_RIGHT_ERROR')
    }
  },
  async showLeft(): Promise<void> {
    try {
      await showPane('left')
    } catch (error) {
      logError(error, 'PAGE_IN_PAGE_SHOW_LEFT_ERROR')
    }
  },
}
