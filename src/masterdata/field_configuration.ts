import { isEmpty } from 'lodash-es'
import type { Category } from '../core/records/category'
import type { Entity } from '../core/records/entity'
import type { CustomField, DefaultField } from '../core/records/field'

/** How one kind of record is filled in: the settings of its fields, as the company and the category want them. */
interface FieldConfiguration {
  entity: Entity
  category?: Category
}

/** The settings for lists, by kind of record; `categories` holds those of each category. */
type ListConfiguration = Record<number, Entity & { categories: Record<number, FieldConfiguration> }>

/** A company's definition of a built-in field takes the place of the whole default, not of single settings. */
function overridden(fields: Record<string, DefaultField>, definitions?: CustomField[] | null) {
  const known = (definitions ?? []).filter(({ key }) => Object.hasOwn(fields, key))
  return known.length > 0 ? { ...fields, ...Object.fromEntries(known.map((field) => [field.key, field])) } : fields
}

/** Shares the records that it is given: for readers only. */
function configure(entity: Entity, category?: Category | null): FieldConfiguration {
  const ofCompany = overridden(entity.fields ?? {}, entity.entity_company_fields?.[0]?.fields)
  if (!category || isEmpty(category)) return { entity: { ...entity, fields: ofCompany } }
  const fields = overridden(ofCompany, category.category_company_fields?.[0]?.fields)
  return { entity: { ...entity, fields }, category }
}

/** A configuration of its own, which a form may change. */
export const overwriteDefaultEntityFields = (entity: Entity, category?: Category | null): FieldConfiguration =>
  structuredClone(configure(entity, category))

/** For lists, which only look: nothing is copied. Sub-categories have no entry and follow the kind's own settings. */
export function getEntitiesPermissionsConfigForList(
  entities: Record<number, Entity | null | undefined> | (Entity | null | undefined)[],
  categories: Category[],
): ListConfiguration {
  const known = Object.values(entities).filter((entity) => entity != null)
  return Object.fromEntries(
    known.map((entity) => [
      entity.id,
      {
        ...configure(entity).entity,
        categories: Object.fromEntries(categories.map((category) => [category.id, configure(entity, category)])),
      },
    ]),
  )
}
