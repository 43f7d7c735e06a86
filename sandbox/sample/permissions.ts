/*
 * Builds the permission lists of form fields: one fixed entry for role 5 and one adjustable entry
 * for role 0.
 */
import type { LocalizedMessage } from '../../src/core/records/alert.ts'
import type { FieldPermission } from '../../src/core/records/field.ts'

export const labelled = (es: string, en: string): LocalizedMessage => ({ es, en })

/**
 * Shared by all lists, and untouched by what the caller allows.
 */
const onlooker: FieldPermission = { role_id: 5, show: true, edit: false, mandatory: false, show_in_list: true }

export function permitted(allowed: Partial<FieldPermission> = {}): { permissions: FieldPermission[] } {
  // What is allowed comes last, so it overrides the defaults.
  const anybody = { role_id: 0, show: true, edit: true, mandatory: false, show_in_list: true, ...allowed }
  return { permissions: [onlooker, anybody] }
}

/** Everybody sees and fills the field, but those who only look on. */
export const everybody = permitted()

/**
 * Still visible and editable, since only mandatory changes.
 */
export const must = permitted({ mandatory: true })
export const hidden = permitted({ show: false, edit: false })
