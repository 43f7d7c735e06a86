import { companyId, maySee } from './access.ts'
import type { Call } from './call.ts'
import type { Person } from './state.ts'

interface Filed {
  user_id: number
  company_id: number
  department_id?: number | null
  status_id: number
  name: string
}

/** The reports or advance payments that a user asks for, among those that they may see. */
export function wanted<T extends Filed>(
  call: Call,
  user: Person,
  rows: T[],
  statuses: { id: number; type_id: number }[],
): T[] {
  const { user: owner, status_type, name } = call.query
  // A team's list may cover all companies; one that is named must be open to the user.
  const company = call.headers.company === undefined ? call.query.company : companyId(call, user)
  const department = call.headers.department ?? call.query.department
  // An empty choice goes out as one empty value.
  const asked = call.query.statuses?.filter(Boolean).map(Number) ?? []
  const typeOf = (row: T) => statuses.find((one) => one.id === row.status_id)?.type_id
  const same = (value: unknown, id: unknown) => value === undefined || Number(value) === id
  return rows.filter(
    (row) =>
      maySee(user, row) &&
      same(owner, row.user_id) &&
      same(company, row.company_id) &&
      same(department, row.department_id) &&
      same(status_type, typeOf(row)) &&
      (asked.length === 0 || asked.includes(row.status_id)) &&
      (name === undefined || row.name.toLowerCase().includes(name.toLowerCase())),
  )
}
