import { features } from '../core/features'
import { modules } from '../core/registry'
import { choose, openChoices } from '../navigation/choice_field'
import { expenseForm } from '../navigation/expense_form'
import type { Tap } from '../navigation/routes'
import { getLocalizedString } from '../ui/localization'
import { getDepartmentById } from './departments'

const getCurrentUserDepartments = () => modules.userController.getCurrentUserDepartments()

/** Whether the user has no department but this one: then there is nothing to choose. */
export const isOnlyDepartment = (id: unknown): boolean => getCurrentUserDepartments().every((own) => own.id === id)

/**
 * Offers the user's departments for the field that was tapped. Where reports have their own permissions, an expense
 * stays in the department of its report.
 */
export function selectDepartment({ element }: Tap): Promise<unknown> {
  const report = element.closest('[data-form]')?.querySelector<HTMLElement>('input[name="report_id"]')
  const ofReport = features.newPermissionsChecks() && Number.parseInt(report?.dataset.reportDepartmentId ?? '', 10)
  const choices = getCurrentUserDepartments().map(({ id, name }) => ({
    id,
    name,
    disabled: Boolean(ofReport) && id !== ofReport,
  }))
  return openChoices(element, choices, getLocalizedString('lang-no-departments'))
}

/** Puts a department into the expense form, if it is one of the user's. */
export function loadDepartmentPartial(departmentId?: number | string | null): void {
  const department = departmentId ? getDepartmentById(departmentId) : undefined
  const input = expenseForm()?.querySelector<HTMLInputElement>('input[name="department_id"]')
  if (department && input) choose(input, department)
}
