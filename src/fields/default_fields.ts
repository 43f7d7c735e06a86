import { getCurrentUser, getCurrentUserActiveCompany } from '../core/current_user'
import type { Category } from '../core/records/category'
import type { Entity } from '../core/records/entity'
import type { CompanyFields, CustomField } from '../core/records/field'
import { notBuilt } from '../core/registry'
import { computeField, isAComputedFieldValue } from '../ui/values/computed_fields'

const fieldsOf = (sets?: CompanyFields[]): CustomField[] => sets?.[0]?.fields ?? []

/** Fills the company's own fields that a record has nothing for; the category's defaults go before the type's. */
export function withDefaultFields<T extends { custom_fields?: Record<string, unknown> }>(
  record: T,
  { entity, category }: { entity: Entity; category?: Category },
): T {
  const fields = [...fieldsOf(category?.category_company_fields), ...fieldsOf(entity.entity_company_fields)]
  const custom_fields: Record<string, unknown> = { ...record.custom_fields }
  for (const field of fields)
    if (field.value !== undefined && custom_fields[field.key] === undefined) custom_fields[field.key] = defaultOf(field)
  return { ...record, custom_fields }
}

function defaultOf({ field_type, value }: CustomField): unknown {
  const [user, company] = [getCurrentUser(), getCurrentUserActiveCompany()]
  const known = isAComputedFieldValue(value) ? computeField(value, { user, company }, null) : value
  // A list gives its item with that value.
  return field_type === 'external_list' ? notBuilt('externalListRepository.findFieldValue', known) : known
}
