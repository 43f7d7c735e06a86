import { part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { contextMenu, isContextMenuShowing } from './panels'

interface MenuOption {
  name: string
  color?: string
  event_class?: string
  data_attributes?: Record<string, string>
}

/** Puts into the menu behind the dots what can be done with the record on the screen. Without anything they go. */
export function fillContextMenu(options: (MenuOption | false | undefined)[]): void {
  if (isContextMenuShowing()) void contextMenu('hide', 'top')
  const possible = options.filter(Boolean)
  loadPartialTemplate('context_menu', part('.js-context-menu'), { options: possible, cancel_btn: true })
  part('.header [data-type="dots"] button').classList.toggle('display-n', possible.length === 0)
}
