/*
 * Lets the user edit the lines of a list field in a panel above its form. Until OK the lines live
 * only in the panel's markup: adding and deleting change that, and saving reads it back, checks it
 * and fills the field. The handlers share `editing`, so a list must have been opened before the
 * others run, and opening another replaces it.
 */
import { omit } from 'lodash-es'
import { readForm } from '../navigation/forms'
import { closeTopmostContainer, openAboveForm } from '../navigation/panels'
import { placeOf, type Tap } from '../navigation/routes'
import { getLocalizedString } from '../ui/localization'
import { renderTemplate } from '../ui/templates'
import { joinMoment, type Line, splitMoment } from './dynamic_lines'
import { definitionOf, fillList, itemsIn, type ListDefinition, listInputIn, listInputOf } from './list_field'
import { getFieldLabel } from './values'

/** The list that is being edited. Nothing reaches its form before OK. */
let editing: { form: HTMLElement; name: string; definition: ListDefinition; editor: HTMLElement }

const columnsOf = ({ fields = [] }: ListDefinition) => fields.map(({ key }) => key)
const linesShown = () => [...editing.editor.querySelectorAll<HTMLElement>('.js-dynamic-list-line')]

/** Opens the lines of the field that was tapped. */
export function handleDynamicList({ element }: Tap): void {
  const input = listInputOf(element)
  const definition = definitionOf(input)
  const { label, isLocked, min } = definition
  const lines = itemsIn<Line>(input).map((line) => splitMoment(line, columnsOf(definition)))
  const editor = openAboveForm('dynamic_list_manager', { label: getFieldLabel(label), canEdit: !isLocked })
  editing = { form: placeOf(element), name: input.name, definition, editor }
  // A minimum of 3 with one stored line adds two blank ones, and an empty list without a minimum
  // opens with one. More lines than the minimum give a negative number, which counts as none.
  const empty = isLocked ? 0 : Math.max(min || 1, 1) - lines.length
  for (const line of [...lines, ...Array.from({ length: Math.max(empty, 0) }, () => ({}))]) drawLine(line)
}

/** What a line has for columns that the company has dropped since. */
const beyond = new WeakMap<HTMLElement, Line>()

function drawLine(line: Line): void {
  const { definition, editor } = editing
  // Counts on from the last line, not from how many there are: when 1 of 0, 1, 2 is deleted, the
  // next gets 3, where the count would give 2 twice.
  const index = Number(linesShown().at(-1)?.dataset.index ?? -1) + 1
  const columns = definition.fields?.map((column) => ({ ...column, value: line[column.key] }))
  const markup = renderTemplate('dynamic_list_line', {
    index,
    name: `${getFieldLabel(definition.label)} ${index + 1}`,
    columns,
    isLocked: definition.isLocked,
  })
  editor.querySelector('.js-no-lines')!.insertAdjacentHTML('beforebegin', markup)
  // Held by element, so that it goes with its line when others are deleted, and is put back on
  // saving.
  beyond.set(linesShown().at(-1)!, omit(line, columnsOf(definition)))
  showWhatIsLeft()
}

export function addDynamicListLine(): void {
  drawLine({})
  linesShown().at(-1)?.querySelector('input')?.focus()
}

export function removeDynamicListLine({ element }: Tap): void {
  element.closest('.js-dynamic-list-line')?.remove()
  showWhatIsLeft()
  editing.editor.querySelector<HTMLElement>('.js-add-line')?.focus()
}

/** Offers to add and to delete lines as long as the company's limits allow it. */
function showWhatIsLeft(): void {
  const { editor, definition } = editing
  const { min, max, isMandatory } = definition
  const { length } = linesShown()
  editor.querySelector('.js-no-lines')?.classList.toggle('display-n', length > 0)
  const add = editor.querySelector<HTMLButtonElement>('.js-add-line')
  // A maximum of 0 or none sets no limit.
  if (add) add.disabled = Boolean(max) && length >= max!
  for (const button of editor.querySelectorAll<HTMLButtonElement>('.js-remove-line'))
    button.disabled = length <= Math.max(min || 0, Number(isMandatory))
}

export function saveDynamicList(): void {
  const { form, name, definition, editor } = editing
  const readings = linesShown().map((line) => ({ ...readForm(line), more: beyond.get(line) }))
  // Blank lines are dropped before counting, so three lines with two left blank count as one and
  // fail a minimum of 2.
  const lines = readings
    .filter(({ problem, record }) => !problem && Object.values(record).some(Boolean))
    .map(({ record, more }) => ({ ...more, ...joinMoment(record as Line, columnsOf(definition)) }))
  const isIncomplete = readings.some(({ problem }) => problem)
  const problem = isIncomplete ? getLocalizedString('lang-fill-mandatory-fields') : problemOf(lines.length, definition)
  editor.querySelector('.field-error')!.textContent = problem
  // The panel stays open with its message, and the form keeps what it had.
  if (problem) return
  // Looked up by name only now; if the form no longer has the field, the lines are dropped and the
  // panel closes.
  const input = listInputIn(form, name)
  if (input) fillList(input, lines)
  closeTopmostContainer()
}

function problemOf(count: number, { min, max, isMandatory }: ListDefinition): string {
  // A minimum holds for an empty list too, whether or not the field is mandatory.
  if (min && count < min) return getLocalizedString('lang-dynamic-field-min-validation') + min
  if (max && count > max) return getLocalizedString('lang-dynamic-field-max-validation') + max
  return isMandatory && count === 0 ? getLocalizedString('lang-dynamic-field-mandatory') : ''
}
