import { globalConfig } from '../core/config/global'
import { part } from '../ui/page'
import { screenNamed } from './screen_table'

/**
 * The header's Save button saves what the screen on display names in its table. A screen calls this once it knows that
 * its record may not be saved, or which one it is.
 */
export function offerSave(isOffered = true, id?: string): void {
  const button = part('.ui-header [data-type="save"] > button')
  const { saves } = screenNamed(globalConfig.templates.current)
  button.classList.toggle('opacity-00', !isOffered)
  delete button.dataset.ruta
  delete button.dataset.id
  if (isOffered && saves) button.dataset.ruta = saves
  if (isOffered && id) button.dataset.id = id
}
