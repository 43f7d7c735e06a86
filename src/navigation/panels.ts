/** The layers over a page: the sheet from below, the context menu, the add menu, the full-screen view. */

export function pageInPage(_action: 'show' | 'hide'): Promise<unknown> {
  throw new Error('unbuilt')
}
export const isPageInPageShowing = (): boolean => document.body.hasAttribute('data-page-in-page')
export function closeTopmostContainer(): void {
  throw new Error('unbuilt')
}
export function contextMenu(_action: 'show' | 'hide', _position: string): Promise<unknown> {
  throw new Error('unbuilt')
}
export const isContextMenuShowing = (): boolean => document.body.hasAttribute('data-context-menu')
export function hideContextMenuAndShowPageInPage(_eventKey: string): void {
  throw new Error('unbuilt')
}
export function addMenu(_action: 'show' | 'hide'): Promise<unknown> {
  throw new Error('unbuilt')
}
export const isAddMenuOpen = (): boolean => document.body.hasAttribute('data-add-menu')
export function fullscreenView(
  _action: 'show' | 'hide',
  _direction: string,
  _template?: string,
  _data?: unknown,
): Promise<unknown> {
  throw new Error('unbuilt')
}
export const isFullScreenViewShowing = (): boolean => document.body.hasAttribute('data-fullscreen-view')

/** The sheet's two panes. */
export const pipController = {
  showRight(_callback?: () => void): Promise<void> {
    throw new Error('unbuilt')
  },
  showLeft(): Promise<void> {
    throw new Error('unbuilt')
  },
}
