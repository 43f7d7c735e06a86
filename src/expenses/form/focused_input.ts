import { modules } from '../../core/registry'
import { getLocalizedString } from '../../ui/localization'
import { currentPage, isShown } from '../../ui/page'
import { typeInto } from '../form_inputs'

type Field = HTMLInputElement | HTMLTextAreaElement

const panelOf = (page: HTMLElement) => page.querySelector<HTMLElement>('#ticket_detail_container')!
const overlayOf = (page: HTMLElement) => page.querySelector<HTMLElement>('#focused_input_container')

/** The field whose value is being typed beside the picture, and how far its form was scrolled. */
let editing: { field: Field; scrolled: number } | undefined

let hasTabbed = false

/** Notes whether the next field is reached by "Tab": only for a finger does the form make way for the picture. */
export function noteKey(_form: HTMLElement, event: Event): void {
  hasTabbed = (event as KeyboardEvent).key === 'Tab'
}

const scrollerOf = (page: HTMLElement) => page.querySelector<HTMLElement>('.expense-form .drawer')!

/** Lets the user read a value off the picture: the form makes way for one line below it. */
export function openFocused(element: HTMLElement): void {
  const field = element as Field
  const page = currentPage()
  const overlay = overlayOf(page)
  if (editing?.field.isConnected || hasTabbed || !overlay || !page.querySelector('.expense-picture img[src]')) return
  const input = overlay.querySelector<Field>(field.tagName)!
  const value = field.id.startsWith('tax_') && Number(field.value) === 0 ? '' : field.value
  if (field instanceof HTMLInputElement) input.setAttribute('type', field.type)
  input.inputMode = field.inputMode
  input.value = value
  input.dataset.id = field.id
  // They tell a group of thousands from decimals.
  for (const name of ['decimals', 'currency']) input.dataset[name] = field.dataset[name] ?? ''
  const label = overlay.querySelector('label')!
  label.textContent = nameOf(field)
  label.htmlFor = input.id
  editing = { field, scrolled: scrollerOf(page).scrollTop }
  input.classList.remove('display-n')
  overlay.classList.remove('display-n')
  input.focus()
  panelOf(page).classList.add('display-n')
}

/** The field's name. That of a wrong tax id has a warning in its place. */
function nameOf({ id, labels }: Field): string {
  const name = labels?.[0]?.textContent?.trim() ?? ''
  const { errorLabel } = modules.localization.getCifTranslationsLabelByCompanyCountryOrEnvironment()
  if (name === errorLabel) return getLocalizedString('lang-tax-identification')
  return id.startsWith('tax_') ? `${name} (IVA ${id.slice(4).replace('_', ',')}%)` : name
}

/** For who goes back: ends the typing beside the picture. False when there is none. */
export function endFocused(): boolean {
  const input = document.activeElement
  if (!editing || !(input instanceof HTMLElement) || !overlayOf(currentPage())?.contains(input)) return false
  input.blur()
  return true
}

/** Hands the value to its field. */
export function closeFocused(element: HTMLElement, event: Event): void {
  const page = currentPage()
  if (!editing) return
  const { field, scrolled } = editing
  const { value } = element as Field
  panelOf(page).classList.remove('display-n')
  scrollerOf(page).scrollTop = scrolled
  if (field.isConnected && value !== field.value) typeInto(field, value)
  element.classList.add('display-n')
  overlayOf(page)?.classList.add('display-n')
  editing = undefined
  const next = (event as FocusEvent).relatedTarget as Element | null
  if (!next || !isShown(next)) goOnFrom(field)
}

/** Gives the focus to the box around the field: a screen reader goes on there, and no keyboard opens. */
function goOnFrom(field: Field): void {
  const box = field.closest<HTMLElement>('.field')
  if (!box) return
  box.tabIndex = -1
  box.focus({ preventScroll: true })
}
