import { list, number, type Shape } from './shape'

/** Who may move a report from which status to which. */
export interface Workflow {
  id: number
  name?: string
  phases: WorkflowPhase[]
}

export interface WorkflowPhase {
  status_id: number
  transitions: WorkflowTransition[]
}

export interface WorkflowTransition {
  id: number
  /** Where it leads. */
  status_id: number
  /** Its name. */
  action: string
  responsables: Responsable[]
}

/** A user ("App\Model\User") or a role ("App\Model\Role"). */
export interface Responsable {
  responsable_id: number
  responsable_type: string
}

/** What the user may do with a report now; `taken` = done, but others have to follow. */
export interface ReportAction {
  id: number
  status_id: number
  action: string
  taken?: boolean
}

export const workflowShape: Shape<Workflow> = {
  id: number,
  phases: list<WorkflowPhase>({
    status_id: number,
    transitions: list<WorkflowTransition>({
      id: number,
      status_id: number,
      responsables: list<Responsable>({ responsable_id: number }),
    }),
  }),
}
