import { getActiveCompanyId, getCurrentUser } from './current_user'
import type { ListConfiguration } from './records/entity'
import type { FieldPermission } from './records/field'

export type PermissionKey = 'show' | 'edit' | 'mandatory' | 'show_in_list'

/**
 * What a field's permissions say for the user at work: the record for their role and company goes before the one for
 * any role there, and both before those for any company. One that leaves the question open passes it on.
 */
export function fieldPermission(permissions: FieldPermission[] | null | undefined, key: PermissionKey): boolean {
  const role = getCurrentUser()?.role?.id
  const company = getActiveCompanyId()
  for (const isWanted of [(id: unknown) => id === company, (id: unknown) => !id]) {
    for (const wantedRole of [role, 0]) {
      const record = permissions?.find(({ role_id, company_id }) => role_id === wantedRole && isWanted(company_id))
      if (record && Object.hasOwn(record, key)) return Boolean(record[key])
    }
  }
  return key === 'show_in_list'
}

/** Whether a field of a listed record has a permission; where nothing is known, it has. */
export function fieldPermissionByTypeAndCategory(
  configuration: ListConfiguration | null | undefined,
  typeId: number,
  categoryId: number | null,
  fieldKey: string,
  key: PermissionKey,
): boolean {
  const ofType = configuration?.[typeId]
  if (!ofType) return true
  const { fields } = ofType.categories?.[categoryId ?? -1]?.entity ?? ofType
  return fieldPermission(fields[fieldKey]?.permissions, key)
}
