import { type CompanyFields, companyFieldsShape, type DefaultField, fieldShape } from './field'
import { listIfAny, number, recordsByName, type Shape } from './shape'

/** A kind of record (see `entities` of the configuration) with the settings of its form. */
export interface Entity {
  id: number
  name?: string
  fields: Record<string, DefaultField>
  /** Only the first entry counts. */
  entity_company_fields?: CompanyFields[]
}

/** For lists: the settings of each kind of record, with those of its categories. */
export type ListConfiguration = Record<number, Entity & { categories?: Record<number, { entity: Entity }> }>

export const entityShape: Shape<Entity> = {
  id: number,
  fields: recordsByName(fieldShape),
  entity_company_fields: listIfAny(companyFieldsShape),
}
