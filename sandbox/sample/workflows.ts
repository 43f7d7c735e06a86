import type { ReportStatus } from '../../src/core/records/report_status.ts'
import type { ReportType } from '../../src/core/records/report_type.ts'
import type { ReportStatusPermission } from '../../src/core/records/role.ts'
import type { Workflow } from '../../src/core/records/workflow.ts'
import { roleType, userType } from '../workflow.ts'

/** Open is 0: the status of a new report. */
export const reportStatuses = (): ReportStatus[] => [
  { id: 0, name: 'Abierta', type_id: 0 },
  { id: 1, name: 'Enviada', type_id: 1 },
  { id: 2, name: 'Aprobada por departamento', type_id: 1 },
  { id: 3, name: 'Rechazada', type_id: 2 },
  { id: 4, name: 'Aprobada', type_id: 3 },
  { id: 5, name: 'Pagada', type_id: 3 },
]

export const advancePaymentStatuses = (): ReportStatus[] => [
  { id: 0, name: 'Abierta', type_id: 0 },
  { id: 1, name: 'Solicitada', type_id: 1 },
  { id: 2, name: 'Rechazada', type_id: 2 },
  { id: 3, name: 'Entregada', type_id: 3 },
]

type Step = [from: number, to: number, action: string, roles: number[], users?: number[]]

const employees = [1, 2, 3, 4]
const managers = [1, 2]
const accountants = [1, 4]

function workflow(id: number, name: string, statuses: ReportStatus[], steps: Step[]): Workflow {
  return {
    id,
    name,
    phases: statuses.map(({ id: status_id }) => ({
      status_id,
      transitions: steps.flatMap(([from, to, action, roles, users = []], index) => {
        const responsables = [
          ...roles.map((role) => ({ responsable_id: role, responsable_type: roleType })),
          ...users.map((user) => ({ responsable_id: user, responsable_type: userType })),
        ]
        return from === status_id ? [{ id: id * 100 + index, status_id: to, action, responsables }] : []
      }),
    })),
  }
}

export const workflows = (): Workflow[] => [
  workflow(1, 'Informes', reportStatuses(), [
    [0, 1, 'Enviar', employees],
    [1, 2, 'Aprobar', managers],
    [1, 3, 'Rechazar', managers],
    [2, 4, 'Aprobar', accountants],
    [2, 3, 'Rechazar', accountants],
    [3, 1, 'Enviar de nuevo', employees],
    [4, 5, 'Pagar', accountants],
  ]),
  workflow(2, 'Anticipos', advancePaymentStatuses(), [
    [0, 1, 'Solicitar', employees],
    [1, 3, 'Entregar', managers],
    [1, 2, 'Rechazar', managers],
    [2, 0, 'Reabrir', employees],
  ]),
  // A travel is approved by its head of department and the accountant, in any order.
  workflow(3, 'Viajes', reportStatuses(), [
    [0, 1, 'Enviar', employees],
    [1, 4, 'Aprobar', [], [102, 114]],
    [1, 3, 'Rechazar', [...managers, 4]],
    [3, 1, 'Enviar de nuevo', employees],
    [4, 5, 'Pagar', accountants],
  ]),
]

/** In which statuses people still change their own reports: a rejected one can be mended. */
export const reportStatusPermissions = (): ReportStatusPermission[] =>
  employees.flatMap((role) =>
    reportStatuses().map(({ id, type_id }) => ({
      status_id: id,
      not_mine: 0,
      responsable_type: roleType,
      responsable_id: role,
      company_id: 11,
      update: type_id === 0 || type_id === 2 ? 1 : 0,
    })),
  )

export const reportTypes = (): ReportType[] => [
  { id: 31, name: 'Gastos del mes', description: 'Lo de cada día', icon: 'icon-report', limits: null },
  { id: 32, name: 'Viaje', description: 'Un viaje con sus noches y dietas', icon: 'icon-transport', limits: null },
  {
    id: 33,
    name: 'Formación',
    description: 'Solo cursos y su material',
    icon: 'icon-doc',
    limits: { rules: { categories: [8, 10], entities: [0, 1] } },
  },
]
