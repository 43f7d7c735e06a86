import { identity, omitBy, setWith } from 'lodash-es'
import { readJSON } from '../core/read_json'
import type { TextKey } from '../core/text_keys'
import { getLocalizedString } from '../ui/localization'
import { openLayers } from '../ui/open_layers'
import { currentPage } from '../ui/page'
import { unmark } from './control_handlers'
import { showDialog } from './feedback'
import { feedbackModal } from './modals'

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

/** How the value of a field is read and checked, by the class of the element that holds it. All others hold text. */
interface FieldKind {
  read: (text: string) => unknown
  /** The key of the text that says why the value can't be saved. */
  check?: (value: unknown, field: Field) => TextKey | undefined
}

const fieldKinds: Record<string, FieldKind> = {
  'js-custom-checkbox-value': { read: (text) => text === 'true' },
  'js-json-field': { read: readValues, check: checkLength },
}

const kindOf = (field: Field): FieldKind | undefined =>
  Object.entries(fieldKinds).find(([name]) => field.classList.contains(name))?.[1]

interface FormReading {
  /** What the fields hold, at the paths that their names spell: "custom_fields.project" lies in `custom_fields`. */
  record: Record<string, unknown>
  /** The key of the text that says why the form can't be saved: `showFormProblem` tells the user. */
  problem?: TextKey
}

/**
 * Reads a form, hidden and locked fields too, and marks those that stop it from being saved. `sentEmpty` names the
 * hidden fields that belong to the record also without a value; by itself all do. `open` names the fields that can be
 * filled in, where those are not all: nothing else is missing. `clean` takes out of a value what is not to be saved.
 */
export function readForm(
  form: HTMLElement,
  sentEmpty?: string[],
  open?: string[],
  clean: (value: unknown) => unknown = identity,
): FormReading {
  for (const marked of form.querySelectorAll('.empty, .error-rectangle')) unmark(marked)
  const reading: FormReading = { record: {} }
  let isIncomplete = false
  for (const field of form.querySelectorAll<Field>(':is(input, select, textarea)[name]:not([name=""])')) {
    const kind = kindOf(field)
    const text = field.value.trim()
    const value = clean(text && kind ? kind.read(text) : text)
    const isOpen = !open || open.includes(field.name)
    if (isOpen && value === '' && field.classList.contains('mandatory')) {
      isIncomplete = true
      markField(field)
    } else if (value !== '' || field.type !== 'hidden' || !sentEmpty || sentEmpty.includes(field.name)) {
      const problem = value === '' || !isOpen ? undefined : kind?.check?.(value, field)
      if (problem) {
        reading.problem = problem
        markField(field)
      }
      setWith(reading.record, field.name, value, Object)
    }
  }
  if (isIncomplete) reading.problem = 'lang-fill-mandatory-fields'
  return reading
}

/**
 * The custom fields of a stored record that would be lost with what its form holds: the company has dropped them, others
 * fill them in, or a text was entered where the form now offers a list.
 */
export const fieldsBeyond = (form: HTMLElement, stored?: Record<string, unknown>): Record<string, unknown> =>
  omitBy(stored, (value, key) => {
    const field = form.querySelector<Field>(`[name="custom_fields.${CSS.escape(key)}"]`)
    return field && !(field.classList.contains('js-json-field') && field.value && field.value === value)
  })

/** What can't be read counts as missing. */
function readValues(text: string): unknown {
  const values = readJSON(text)
  return values === undefined ? '' : values
}

function checkLength(value: unknown, { dataset, classList }: Field): TextKey | undefined {
  if (!Array.isArray(value)) return undefined
  if (value.length < Number(dataset.min ?? 0)) return 'lang-fill-min-fields'
  if (value.length > Number(dataset.max ?? Number.POSITIVE_INFINITY)) return 'lang-fill-max-fields'
  return value.length === 0 && classList.contains('mandatory') ? 'lang-fill-mandatory-fields' : undefined
}

/** Choices and dates keep their value in a hidden input: the box around it is marked instead. */
export function markField(field: Field): void {
  if (field.type === 'hidden') {
    ;(field.closest('.field') ?? field.parentElement)?.classList.add('error-rectangle')
  } else {
    field.classList.add('empty')
    field.ariaInvalid = 'true'
  }
}

/** Says why a form can't be saved, and leads to the first field that is marked. */
export function showFormProblem(problem: TextKey): Promise<unknown> {
  return showDialog(getLocalizedString(problem), undefined, { event_class: 'js-go-to-marked-field' })
}

export function goToMarkedField(): void {
  feedbackModal('hide')
  const place = openLayers().at(-1)?.element ?? currentPage()
  // An amount with a warning has the look, but may stay as it is.
  const marked = place.querySelector<HTMLElement>('.empty[aria-invalid="true"], .error-rectangle')
  marked?.scrollIntoView({ block: 'center' })
  const control = 'button, select, textarea, input:not([type="hidden"])'
  const field = marked?.matches(control) ? marked : marked?.querySelector<HTMLElement>(control)
  field?.focus({ preventScroll: true })
}
