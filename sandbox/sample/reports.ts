import { groupBy } from 'lodash-es'
import type { Expense } from '../../src/core/records/expense.ts'
import type { Report } from '../../src/core/records/report.ts'
import { historyEntry } from '../history.ts'
import type { Person, State } from '../state.ts'
import { at, daysAgo, stamp } from './dates.ts'
import { homes } from './homes.ts'

/** How far a report has come, from this month's back. */
const progress = [0, 1, 3, 2, 4, 5]
/** The steps that lead to each status, and who takes them. */
const way: Record<number, number[]> = { 0: [], 1: [1], 2: [1, 2], 3: [1, 3], 4: [1, 2, 4], 5: [1, 2, 4, 5] }

const remarks: Record<number, string> = {
  1: 'Falta el billete de vuelta, lo pido hoy.',
  3: 'Dos comidas no tienen tique. Corrígelo y vuelve a enviarlo, por favor.',
}

type Base = Pick<State, 'users' | 'roles' | 'report_statuses'>

/** Files a person's expenses, newest first, by month; some of this month's are in no report yet. */
export function fileByMonth(base: Base, owner: Person, expenses: Expense[], firstId: number): Report[] {
  const filed: Report[] = []
  for (const found of Object.values(groupBy(expenses, (expense) => expense.date?.slice(0, 7)))) {
    const report = monthly(base, owner, found[0]!, filed.length, `r${firstId + filed.length}`)
    const closed = found.filter((_, index) => filed.length > 0 || index % 3 !== 0)
    for (const expense of closed) expense.report_id = report._id
    filed.push(report)
  }
  return filed
}

function monthly(base: Base, owner: Person, { company_id, date }: Expense, age: number, _id: string): Report {
  const [year = 0, month = 1] = (date ?? '').split('-').map(Number)
  const first = new Date(year, month - 1, 1)
  const last = new Date(year, month, 0, 23, 59, 59)
  const home = homes[company_id]!
  const name = first.toLocaleDateString(home.language, { month: 'long', year: 'numeric' })
  const report: Report = {
    _id,
    id: _id,
    name: `${home.report} ${name}`,
    comments: null,
    user_id: owner.id,
    company_id,
    department_id: company_id === 11 ? (owner.departments[0]?.id ?? null) : null,
    cost_center_id: company_id === 11 ? 301 : null,
    status_id: 0,
    workflow_id: 1,
    report_type_id: 31,
    limits: null,
    travel_id: null,
    advance_payment_id: null,
    date_from: stamp(first),
    date_to: stamp(last),
    custom_fields: {},
    alerts: [],
    history: [],
    created_at: stamp(at(first, 9)),
    updated_at: stamp(at(first, 9)),
  }
  const steps = way[progress[age] ?? 5] ?? []
  steps.forEach((status_id, index) => {
    const by = status_id === 1 ? owner : base.users.find((one) => one.id === (status_id >= 4 ? 114 : 102))
    const day = new Date(Math.min(at(last, 10 + index).getTime() + index * 86_400_000, daysAgo(0).getTime()))
    const details = { comment: remarks[status_id] ?? null, at: day }
    report.history?.push(historyEntry(base, report, { status_id }, base.report_statuses, by ?? owner, details))
    Object.assign(report, { status_id, updated_at: stamp(day) })
  })
  return report
}
