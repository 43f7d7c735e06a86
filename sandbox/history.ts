/*
 * Builds the entry that a report or similar record keeps of one change of status: who made it, in
 * which role, and from which status to which. `historyEntry` looks the role and the status up in
 * the lists it is given and changes nothing itself.
 */
import type { ReportHistoryEntry } from '../src/core/records/report.ts'
import type { WorkflowTransition } from '../src/core/records/workflow.ts'
import { roleIn } from './access.ts'
import { stamp } from './sample/dates.ts'
import type { Person, State } from './state.ts'

/** All that may be asked of a record's history. */
export const historyRelations =
  'history.delegatee,history.transition,history.user,history.role,history.transition.status'

const named = ({ name, email }: Person) => ({ name, email })

/** What is remembered of a change of status. */
export function historyEntry(
  { roles }: Pick<State, 'roles'>,
  record: { company_id: number; department_id?: number | null; status_id: number },
  { status_id }: Pick<WorkflowTransition, 'status_id'>,
  statuses: { id: number; name: string; type_id: number }[],
  by: Person,
  { comment = null, delegatee, at = new Date() }: { comment?: string | null; delegatee?: Person; at?: Date } = {},
): ReportHistoryEntry {
  // The role is the one held in the record's company and department; if the list doesn't have it,
  // `role` stays undefined.
  const role = roles.find((one) => one.id === roleIn(by, record.company_id, record.department_id))
  // `phase` takes the status that the record has now, so the entry must be made before the record
  // gets the new `status_id`.
  return {
    transition: {
      phase: { status_id: record.status_id },
      status_id,
      status: statuses.find((one) => one.id === status_id),
    },
    comment,
    user: named(by),
    role: role && { name: role.name ?? '' },
    delegatee: delegatee ? named(delegatee) : null,
    created_at: stamp(at),
  }
}
