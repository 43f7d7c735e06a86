import type { CompanyFields, DefaultField } from './field'

/** A kind of record (see `entities` of the configuration) with the settings of its form. */
export interface Entity {
  id: number
  name?: string
  fields: Record<string, DefaultField>
  /** Only the first entry counts. */
  entity_company_fields?: CompanyFields[]
}
