import type { Responsable, WorkflowTransition } from '../src/core/records/workflow.ts'
import { roleIn } from './access.ts'
import type { Person, State } from './state.ts'

export const userType = 'App\\Model\\User'
export const roleType = 'App\\Model\\Role'

export interface Filed {
  user_id: number
  company_id: number
  department_id?: number | null
  status_id: number
  workflow_id?: number | null
}

const names = ({ responsable_id, responsable_type }: Responsable, user: Person, role: number | undefined) =>
  (responsable_type === userType && responsable_id === user.id) ||
  (responsable_type === roleType && responsable_id === role)

export interface Signature {
  /** The report or advance payment. */
  record: string
  transition: number
  user: number
}

type Step = Pick<WorkflowTransition, 'id'>
type Signer = Pick<Person, 'id'>

/** Whether the user has done their part of a step that others still have to take. */
export const hasSigned = ({ signatures }: State, user: Signer, record: { _id: string }, step: Step) =>
  signatures.some((one) => one.user === user.id && one.record === record._id && one.transition === step.id)

/** People who are named take a step together; of a role, one is enough. True once nobody is missing. */
export function sign(state: State, user: Signer, record: { _id: string }, step: WorkflowTransition): boolean {
  state.signatures.push({ record: record._id, transition: step.id, user: user.id })
  const named = step.responsables.filter((one) => one.responsable_type === userType)
  if (!named.every((one) => hasSigned(state, { id: one.responsable_id }, record, step))) return false
  state.signatures = state.signatures.filter((one) => one.record !== record._id)
  return true
}

/** What the user may do now with a report or an advance payment. */
export function actionsOf(state: State, user: Person, record: Filed): WorkflowTransition[] {
  const role = roleIn(user, record.company_id, record.department_id)
  const workflow = state.workflows.find((one) => one.id === (record.workflow_id || 1))
  const phase = workflow?.phases.find((one) => one.status_id === record.status_id)
  return phase?.transitions.filter(({ responsables }) => responsables.some((one) => names(one, user, role))) ?? []
}

/** The user's own goes before the company's, and one for the app before one for all. */
function settingOf({ companies }: State, user: Person, company: number, key: string): unknown {
  const owners = [user.settings, companies.find(({ id }) => id === company)?.settings?.settings]
  const values = (['app', 'global'] as const).flatMap((group) => owners.map((settings) => settings?.[group]?.[key]))
  return values.find((value) => value != null)
}

/** Whether the owner may still change what is in a report. */
export function mayFill(state: State, user: Person, report: Filed): boolean {
  if (state.report_statuses.find((status) => status.id === report.status_id)?.type_id === 0) return true
  const others = settingOf(state, user, report.company_id, 'user_can_edit_element_in_status_by_setting')
  if (Array.isArray(others) && others.includes(report.status_id)) return true
  const role = roleIn(user, report.company_id, report.department_id)
  return state.report_statuses_permissions.some(
    (permission) =>
      permission.status_id === report.status_id && permission.update === 1 && names(permission, user, role),
  )
}
