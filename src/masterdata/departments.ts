import type { Department } from '../core/records/department'
import { modules } from '../core/registry'

/** Among the user's departments in the active company; ids of forms are texts. */
export const getDepartmentById = (departmentId: number | string): Department | undefined =>
  modules.userController.getCurrentUserDepartments().find(({ id }) => id === Number.parseInt(String(departmentId), 10))
