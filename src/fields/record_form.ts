import { logError } from '../core/logging'
import type { CostCenter } from '../core/records/cost_center'
import type { Department } from '../core/records/department'
import type { Entity } from '../core/records/entity'
import { modules } from '../core/registry'
import { initDatePicker } from '../navigation/pickers'
import { noteRecord } from '../navigation/touched_fields'
import { loadEventsToCustomFieldInputs } from './cascade'
import { loadDateTimePickers } from './date_time_inputs'
import { fillCustomFieldDefaults } from './default_fields'

/** A report, an advance or a line of one. */
interface EditedRecord {
  _id?: string
  department_id?: number | null
  cost_center_id?: number | null
  date?: string | null
  date_from?: string | null
  date_to?: string | null
  custom_fields?: Record<string, unknown>
}

/** What the form of a record is drawn from. */
interface RecordFormData<T extends EditedRecord> {
  record: T
  entity: Entity
  /** Like the cost center without a name, when its user has left it. */
  selected_department?: Partial<Department>
  selected_cost_center?: Partial<CostCenter>
}

/**
 * A new record begins with what the company has set, in the user's own place. `ofOthers`: the fields of another company,
 * whose record is only looked at.
 */
export async function getRecordFormData<T extends EditedRecord>(
  entityId: number,
  record: T,
  ofOthers?: Entity,
): Promise<RecordFormData<T>> {
  const [entity, costCenters] = await Promise.all([
    ofOthers ?? modules.entityController.getEntityById(entityId),
    modules.costCenterController.getCostCentersFromFile(),
  ])
  const configuration = modules.entityRepository.overwriteDefaultEntityFields({ fields: {}, ...entity } as Entity)
  const costCenter = modules.costCenterController.costCenterOf(costCenters, record.cost_center_id)
  const { getCurrentUserDepartments, getDefaultUserDepartmentId } = modules.userController
  const departmentId = Number(record.department_id ?? getDefaultUserDepartmentId())
  const department = getCurrentUserDepartments().find(({ id }) => id === departmentId)
  return {
    ...configuration,
    record: record._id ? record : await fillCustomFieldDefaults(record, configuration),
    selected_department: department ?? (record._id && departmentId ? { id: departmentId } : undefined),
    selected_cost_center: record._id || costCenter?.name ? costCenter : undefined,
  }
}

/**
 * Gives a form that has just been drawn its calendars, and lets its fields follow one another. `offersTimes`: its dates
 * have a time where the company wants one.
 */
export async function startRecordForm(
  form: HTMLElement,
  { record, entity }: RecordFormData<EditedRecord>,
  offersTimes = false,
): Promise<void> {
  try {
    const dates = (['date', 'date_from', 'date_to'] as const).map((name) => {
      const input = form.querySelector<HTMLInputElement>(`input[name="${name}"]`)
      const hasTime = offersTimes && entity.fields[name]?.showTime
      // A period may stay open; what has a single day happens today unless its user says otherwise.
      const options = { emptyOnLoad: name !== 'date', hasTime }
      return input && initDatePicker(input, record[name]?.slice(0, hasTime ? 19 : 10), options)
    })
    await Promise.all([...dates, loadDateTimePickers(form.querySelector('.js-dynamic-fields-container'), record)])
    await loadEventsToCustomFieldInputs(form, { entity }, record._id ? record : undefined)
  } catch (error) {
    logError(error, 'RECORD_FORM_ERROR')
  }
  if (record._id) noteRecord(form, record)
}
