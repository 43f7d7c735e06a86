import type { CustomField, FieldPermission } from '../src/core/records/field'
import { readForm } from '../src/navigation/forms'
import { loadPartialTemplate } from '../src/ui/templates'

export const anybody = (allowed: Partial<FieldPermission> = {}): FieldPermission[] => [
  { role_id: 0, company_id: 9, show: true, edit: true, mandatory: false, ...allowed },
]

export const label = (text: string) => ({ es: text })

/** A form of a company's own fields as that of an expense, or, with `more`, that of a report, which has no state. */
export function drawCustomFields(
  place: HTMLElement,
  fields: CustomField[],
  data: object = {},
  more: object = {},
): HTMLElement {
  const form = document.createElement('form')
  place.replaceChildren(form)
  const definitions = fields.map((field) => ({ label: label(field.key), permissions: anybody(), ...field }))
  const entity = { id: 2, entity_company_fields: [{ fields: definitions }] }
  loadPartialTemplate('custom_fields', form, { entity, data, stateClass: 'expenseModel', ...more })
  return form
}

export const customValues = (form: HTMLElement) => readForm(form).record.custom_fields as Record<string, unknown>
