import { keyBy } from 'lodash-es'
import { fieldPermission, type PermissionKey } from '../core/field_permissions'
import type { Category } from '../core/records/category'
import type { Entity } from '../core/records/entity'
import type { CustomField, DefaultField, FieldPermission } from '../core/records/field'
import { settingsRepository } from '../core/settings'
import { storedRecord } from '../core/stored_record'

/** Deleted fields only show what was entered before. */
export const isFieldMandatory = ({ permissions, is_deleted }: CustomField): boolean =>
  !is_deleted && fieldPermission(permissions, 'show') && fieldPermission(permissions, 'mandatory')

/** Whether the user can fill in any field of a new record. Otherwise its form would be one to look at. */
export function canFillRecord(entityId: number): boolean {
  const entity = storedRecord<Entity[]>('entities', []).find(({ id }) => id === entityId)
  if (!entity) return true
  const ofCompany = (entity.entity_company_fields?.[0]?.fields ?? []).filter(({ is_deleted }) => !is_deleted)
  const fields: DefaultField[] = Object.values({ ...entity.fields, ...keyBy(ofCompany, 'key') })
  return fields.some(({ permissions }) => fieldPermission(permissions, 'show') && fieldPermission(permissions, 'edit'))
}

/** What the screen that draws a field says about its record. */
interface FormState {
  /** Nothing but the expense's report can be changed. */
  expenseLockedForEdit?: unknown
  noEditableExpense?: unknown
  /** In the editor of a list of lines. */
  config?: { field_type?: string; data?: { locked_for_edit?: unknown } }
}

/** Whether the user may not change a field: because of the record, the screen or their permissions. */
export function isFieldLockedForEdit(
  { expenseLockedForEdit, noEditableExpense, config }: FormState,
  fieldName: string,
  permissions?: FieldPermission[],
  key?: PermissionKey,
): boolean {
  const ofList = config?.field_type === 'dynamic_list' ? config.data?.locked_for_edit : undefined
  if (expenseLockedForEdit ?? ofList) return fieldName !== 'report_id' || Boolean(noEditableExpense)
  if (noEditableExpense) return true
  return Boolean(permissions && key) && !fieldPermission(permissions, key!)
}

/** A category's definition of a field goes before that of the kind of expense. */
export function getCustomFieldConfig(
  expenseTypeId: number,
  category: Category | null | undefined,
  fieldKey: string,
): CustomField | null {
  const ofType = storedRecord<Entity[]>('entities', []).find(({ id }) => id === expenseTypeId)
  const definitions = [
    ...(category?.category_company_fields?.[0]?.fields ?? []),
    ...(ofType?.entity_company_fields?.[0]?.fields ?? []),
  ]
  return definitions.find(({ key }) => key === fieldKey) ?? null
}

export function hideTaxes(expenseTypeId: number, category?: Category | null): boolean {
  const own = getCustomFieldConfig(expenseTypeId, category, 'taxes')
  if (own?.permissions) return !fieldPermission(own.permissions, 'show')
  const setting = settingsRepository.getSettings<{ hideAll?: boolean; entities?: number[] } | null>('hide_taxes', null)
  if (setting?.hideAll || setting?.entities?.includes(expenseTypeId)) return true
  return category?.tax_model_ids?.length === 0
}
