import { late } from '../core/late'
import { keepInState } from '../core/state_models'

const taxIdInput = late(() => import('./tax_id_input'))

const clean = (text: string) => text.toUpperCase().replace(/[^A-Z0-9]/g, '')

/**
 * A tax id holds capitals and digits only. iOS reports each key before the text has changed: there the key is stopped,
 * and written here, at the end of the text.
 */
export function processCifHandler(element: HTMLElement, event: Event): unknown {
  const input = element as HTMLInputElement
  if (event instanceof KeyboardEvent) {
    // Whoever works with a keyboard wants to leave the field.
    if (event.key === 'Tab') return undefined
    if (event.key !== 'Enter') event.preventDefault()
    if (event.key === 'Backspace') input.value = input.value.slice(0, -1)
    else if (event.key.length === 1) input.value += event.key
  }
  const cif = clean(input.value)
  if (cif !== input.value) {
    const caret = clean(input.value.slice(0, input.selectionEnd ?? undefined)).length
    input.value = cif
    input.setSelectionRange(caret, caret)
  }
  keepInState(input, cif, 'PROCESSING_CIF_ERROR')
  return taxIdInput.checkTyped(input)
}
