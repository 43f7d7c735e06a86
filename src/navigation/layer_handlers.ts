import { globalConfig } from '../core/config/global'
import { hideFullScreenAnimation } from '../ui/animations'
import { destroyLottieAnimations } from '../ui/vector_animations'
import { openLink } from './controller'
import { type EventRow, tap, uncancelledTap } from './events'
import { app_history } from './history'
import { closeTopmostLayer } from './layers'
import { feedbackModal, goOn, isFeedbackShowing, setFeedbackBlocking } from './modals'
import {
  closeTopmostContainer,
  contextMenu,
  fullscreenView,
  isContextMenuShowing,
  isFullScreenViewShowing,
  isPageInPageShowing,
  pageInPage,
} from './panels'
import { fillPanel } from './screen_loader'
import { stepBack } from './typed_forms'

/** Taps and keys that leave a screen, or open and close what lies over it. */
export const layerEvents: EventRow[] = [
  ['body', 'keydown', escapeHandler],
  ['.btn-back', tap, backBtnEventHandler],
  // A tap beside a layer leaves the focus in it.
  ['.overlay', 'mousedown', () => false],
  ['.overlay-global', tap, overlayGlobalEventHandler],
  ['.overlay-picker', tap, closeTopmostLayer],
  ['.btn-msj-cerrar', tap, closeFeedbackModalEventHandler],
  ['.js-go-on', tap, goOn],
  ['.btn-msj-cerrar-modal-or-pip', tap, closeTopmostContainer],
  ['.js-search-filters', tap, searchFiltersEventHandler],
  ['.js-show-context-menu', tap, () => contextMenu(isContextMenuShowing() ? 'hide' : 'show', 'top')],
  ['.js-close-fullscreen-view', tap, closeFullScreenHandler],
  ['.js-on-animation-clicked', uncancelledTap, onAnimationCliked],
  ['.js-gohome', tap, goHomeHandler],
  ['.js-zel-card-on-terms-and-conditions', tap, (link) => openLink(link.dataset.value ?? '')],
]

function backBtnEventHandler(_button: HTMLElement, event: Event): void {
  event.stopImmediatePropagation()
  if (!globalConfig.ux.animating) app_history.goBack()
}

/** Escape closes what lies on top, and that alone, however long it is held. A calendar has answered for itself. */
function escapeHandler(_body: HTMLElement, event: Event): void {
  const { key, repeat, isComposing, defaultPrevented } = event as KeyboardEvent
  if (key === 'Escape' && !repeat && !isComposing && !defaultPrevented) stepBack()
}

function closeFeedbackModalEventHandler(): void {
  setFeedbackBlocking(false)
  feedbackModal('hide')
}

function overlayGlobalEventHandler(): void {
  if (isPageInPageShowing()) stepBack()
}

/** Opens the sheet from below with what the screen puts there, and closes what lies on top. */
async function searchFiltersEventHandler(): Promise<void> {
  if (isPageInPageShowing()) {
    closeTopmostContainer()
    return
  }
  await fillPanel()
  void pageInPage('show')
}

function closeFullScreenHandler(): void {
  if (isFullScreenViewShowing()) fullscreenView('hide', 'down')
}

/** A tap on a success animation ends it; the dialog around it leaves in its own time. */
function onAnimationCliked(): void {
  hideFullScreenAnimation()
  void destroyLottieAnimations()
}

function goHomeHandler(button: HTMLElement): void {
  if (isFeedbackShowing()) feedbackModal('hide')
  app_history.callControllerMethod('home', [button.dataset.animation || 'slide:right'])
}
