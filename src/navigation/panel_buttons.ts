import { type EventRow, tap } from './events'
import { isPageInPageShowing, pageInPage, pipController } from './panels'

/** What the buttons of a sheet with two panes do, by the name in their "data-action". */
interface PanelActions {
  /** Fills the right pane before it slides in. */
  next?: Record<string, (button: HTMLElement) => unknown>
  /** Uses what the sheet holds; the sheet closes then. */
  apply?: Record<string, (button: HTMLElement) => unknown>
}

const actions = { next: {}, apply: {} } satisfies PanelActions as Required<PanelActions>

export function addPanelActions({ next, apply }: PanelActions): void {
  Object.assign(actions.next, next)
  Object.assign(actions.apply, apply)
}

export const panelEvents: EventRow[] = [
  ['.js-next', tap, nextEventHandler],
  ['.js-prev', tap, () => pipController.showLeft()],
  ['.js-action-button', tap, actionButtonHandler],
]

async function nextEventHandler(button: HTMLElement): Promise<void> {
  await actions.next[button.dataset.action ?? '']?.(button)
  pipController.showRight()
}

function actionButtonHandler(button: HTMLElement): void {
  actions.apply[button.dataset.action ?? '']?.(button)
  if (isPageInPageShowing()) pageInPage('hide')
}
