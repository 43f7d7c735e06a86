import { part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { contextMenu, isContextMenuShowing } from './panels'

export interface MenuOption {
  name: string
  color?: string
  event_class?: string
  data_attributes?: Record<string, string>
}

/** Puts into the menu behind the dots what can be done with the record on the screen. */
export function fillContextMenu(options: (MenuOption | false | undefined)[]): void {
  if (isContextMenuShowing()) void contextMenu('hide', 'top')
  loadPartialTemplate('context_menu', part('.js-context-menu'), { options: options.filter(Boolean), cancel_btn: true })
}
