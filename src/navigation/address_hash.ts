import { globalConfig } from '../core/config/global'
import { app_history } from './history'
import { stepBack } from './typed_forms'

/** In the browser build the address names the screen on display, so that the browser's Back leads back here too. */
export function registerHashChangeEvent(): void {
  window.addEventListener('hashchange', onHashChangeEvent)
}

export function onHashChangeEvent({ oldURL, newURL }: Pick<HashChangeEvent, 'oldURL' | 'newURL'>): void {
  const before = new URL(oldURL).hash.slice(1)
  const asked = new URL(newURL).hash.slice(1)
  const isRedirect = asked.includes('?')
  const name = isRedirect ? asked.slice(0, asked.lastIndexOf('?')) : asked
  if (name === globalConfig.templates.current) return

  const index = app_history.findTemplateIndex(name)
  const goesBack = index > -1 && index < app_history.current_position
  const leaves = goesBack && !stepBack() && app_history.goBack()
  if (!leaves && (goesBack || !isRedirect)) location.hash = before
}
