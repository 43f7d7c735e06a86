import { getCurrentUser, getCurrentUserActiveCompany } from '../core/current_user'
import type { CustomField, ExternalListItem } from '../core/records/field'
import { computeField, isAComputedFieldValue } from '../ui/values/computed_fields'
import { findFieldValue, getExternalListDataForFields } from './external_lists'
import type { FormConfiguration } from './relations'

interface Element {
  custom_fields?: Record<string, unknown>
}

/**
 * Fills the company's own fields that a record has nothing for. A category's defaults go before those of the kind of
 * record.
 */
export async function fillCustomFieldDefaults<T extends Element>(
  element: T,
  { entity, category }: FormConfiguration,
): Promise<T> {
  const custom_fields = { ...element.custom_fields }
  const definitions = [category?.category_company_fields, entity.entity_company_fields].flatMap(
    (sets) => sets?.[0]?.fields ?? [],
  )
  const toFill = definitions.filter(
    ({ key, value, is_deleted }) => value !== undefined && !is_deleted && custom_fields[key] === undefined,
  )
  const items = await findExternalListValues(toFill)
  for (const field of toFill)
    if (custom_fields[field.key] === undefined) custom_fields[field.key] = defaultOf(field, items)
  return { ...element, custom_fields }
}

/** The lists that defaults are taken from; most forms need none. */
function findExternalListValues(fields: CustomField[]): Promise<ExternalListItem[]> | ExternalListItem[] {
  const keys = fields.filter(({ field_type }) => field_type === 'external_list').map(({ key }) => key)
  return keys.length > 0 ? getExternalListDataForFields(keys) : []
}

/** A list gives its item with that value; a value that it doesn't have stays plain. */
function defaultOf({ key, field_type, value }: CustomField, items: ExternalListItem[]): unknown {
  const context = { user: getCurrentUser(), company: getCurrentUserActiveCompany() }
  const known = isAComputedFieldValue(value) ? computeField(value, context, null) : value
  return field_type === 'external_list' ? (findFieldValue(items, key, known) ?? known) : known
}
