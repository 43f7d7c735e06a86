export interface Country {
  /** ISO 3166, two capitals. */
  code: string
  /** Text key of its name. */
  label: string
  /** Its tax ids can be checked. */
  has_cif_validation: boolean
  /** What its tax id is called. */
  tax_identifier: string | null
  currency: string
}
