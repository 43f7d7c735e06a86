/*
 * Builds the answer for a record together with the related records that a request names. The
 * `relations` table says for each kind which names are allowed, where their records are found and
 * of what kind those are. `related` first strips the known relation fields from a copy of the row,
 * then adds the wanted ones, calling itself for whatever a path names below them. The finders read
 * the state and the request's company from the scope, which is passed down unchanged.
 */
import { alertLevels } from './sample/policy.ts'
import type { State } from './state.ts'
import { roleType } from './workflow.ts'

// biome-ignore lint/suspicious/noExplicitAny: records of every kind
type Row = any

/**
 * Handed through every level, so that a finder deep in a path sees the same state and company as
 * the first.
 */
interface Scope {
  state: State
  /** The company that the request is about. */
  company?: number
}

/**
 * An empty relation is meaningful too: it allows the name, and the value is read from the row's
 * own field in snake case.
 */
interface Relation {
  /** The kind of the related records; without one they have no relations of their own. */
  kind?: string
  /** The answer's field, when it isn't the relation's name in snake case. */
  field?: string
  /** Where it is found, when the record doesn't hold it. */
  find?(row: Row, scope: Scope): Row
}

/**
 * Gives null both for a missing id and for one that nobody has. The comparison is strict, so the
 * text "5" does not find the number 5.
 */
const byId = (list: Row[], id: unknown) => (id == null ? null : (list.find((row) => row.id === id) ?? null))

/** Rows that belong to no company are everybody's. */
export const ofCompany = (rows: Row[], company: number | undefined): Row[] =>
  rows.filter((row) => row.company_id === undefined || row.company_id === company)

const ruleOf = (alert: Row, { companies }: State) =>
  byId(
    companies.flatMap((company) => company.alert_types_company ?? []),
    alert.alert_types_company_id,
  )

/**
 * Looks through the top categories and their direct children, but no deeper.
 */
const categoryOf = (expense: Row, { categories }: State) =>
  byId([...categories, ...categories.flatMap((one) => one.children ?? [])], expense.category_id)

/**
 * Reduces a user to three fields, so that the rest of the user's record doesn't travel along with
 * an expense or report. A null row stays null.
 */
const person = (row: Row) => row && { id: row.id, name: row.name, email: row.email }

/** What `with` may name, by kind of record. Related records travel only when they are asked for. */
const relations: Record<string, Record<string, Relation>> = {
  user: {
    companies: {
      kind: 'company',
      // `pivot` keeps the link itself beside the company's fields, because the link holds what is
      // true of this user there, such as `id_role`.
      find: (row, { state }) => row.companies.map((link: Row) => ({ ...byId(state.companies, link.id), pivot: link })),
    },
    departments: {
      kind: 'department',
      find: (row, { state }) =>
        row.departments.map((link: Row) => ({ ...byId(state.departments, link.id), pivot: link })),
    },
    assignedDelegations: {
      kind: 'delegation',
      find: (row, { state }) => state.delegations.filter((delegation) => delegation.delegatee_id === row.id),
    },
    role: {
      kind: 'role',
      // The role in the request's company comes first; the user's own `id_role` stands in when
      // there is no such link or it names no role.
      find: (row, { state, company }) =>
        byId(state.roles, row.companies.find((link: Row) => link.id === company)?.id_role ?? row.id_role),
    },
    cards: { find: (row, { state }) => state.cards.filter((card) => card.user_id === row.id) },
    meActionsPermissions: { field: 'actions_permissions' },
    meReportStatusesPermissions: {
      field: 'report_statuses_permissions',
      find: (row, { state }) => {
        // Roles count from every company and department of the user, whatever company the request
        // is about.
        const roles = [...row.companies, ...row.departments].map((link: Row) => link.id_role)
        // A permission names either a role or a user. With `roleType` its id is sought among the
        // collected roles, otherwise it must be the user's own id.
        return state.report_statuses_permissions.filter(({ responsable_type, responsable_id }) =>
          responsable_type === roleType ? roles.includes(responsable_id) : responsable_id === row.id,
        )
      },
    },
    settings: { find: (row) => ({ settings: row.settings }) },
    devices: { find: (row, { state }) => state.devices.filter((device) => device.user_id === row.id) },
    traveler: { find: (row) => (row.traveler_id ? { id: row.traveler_id } : null) },
  },
  company: {
    license: { kind: 'license' },
    settings: {},
    alertTypesCompany: { kind: 'alertTypesCompany' },
    alertTypesPermissions: {},
    activeTaxModels: { kind: 'taxModel' },
    zelCardCompanies: { kind: 'cardProgramme' },
  },
  license: { features: {} },
  cardProgramme: { provider: { kind: 'provider' } },
  provider: { features: {} },
  taxModel: { taxes: {} },
  alertTypesCompany: { alertType: {}, alertLevel: {} },
  department: {
    role: { kind: 'role', find: (row, { state }) => state.roles.filter((role) => role.id === row.pivot?.id_role) },
  },
  role: { permissions: {} },
  delegation: { delegator: { find: (row, { state }) => person(byId(state.users, row.delegator_id)) } },
  expense: {
    card: { find: (row, { state }) => byId(state.cards, row.card_id) },
    alerts: { kind: 'alert' },
    category: { kind: 'category', find: (row, { state }) => categoryOf(row, state) },
    user: { find: (row, { state }) => person(byId(state.users, row.user_id)) },
    report: { kind: 'report', find: (row, { state }) => byId(state.reports, row.report_id) },
    department: { find: (row, { state }) => byId(state.departments, row.department_id) },
    costCenter: { find: (row, { state }) => byId(state.cost_centers, row.cost_center_id) },
    zelCard: { kind: 'zelCard', find: (row, { state }) => byId(state.zel_cards, row.zel_card_id) },
    paymentMethodObj: { find: (row, { state }) => byId(state.payment_methods, row.payment_method_id) },
  },
  movement: { card: { find: (row, { state }) => byId(state.cards, row.card_id) } },
  zelCard: { limits: { kind: 'zelCardLimit' } },
  zelCardLimit: { mccGroup: {}, midGroup: {} },
  alert: {
    alertLevel: { find: (row) => byId(alertLevels, row.level_id) },
    alertType: { find: (row, { state }) => ruleOf(row, state)?.alert_type },
    alertTypesCompany: { find: (row, { state }) => ruleOf(row, state) },
  },
  report: {
    travel: { kind: 'travel', find: (row, { state }) => byId(state.travels, row.travel_id) },
    alerts: { kind: 'alert' },
    history: { kind: 'historyEntry' },
    expenses: {
      kind: 'expense',
      // Expenses point to the report's `_id`, such as `r1`.
      find: (row, { state }) => state.expenses.filter((expense) => expense.report_id === row._id),
    },
    user: { find: (row, { state }) => person(byId(state.users, row.user_id)) },
    department: { find: (row, { state }) => byId(state.departments, row.department_id) },
    status: { find: (row, { state }) => byId(state.report_statuses, row.status_id) },
  },
  historyEntry: { transition: { kind: 'transition' }, user: {}, role: {}, delegatee: {} },
  transition: { status: {} },
  travel: { lines: {} },
  advancePayment: {
    history: { kind: 'historyEntry' },
    reports: {
      kind: 'report',
      // Reports name an advance payment by its `id`, whereas its lines below name it by `_id`;
      // mixing up the two would find nothing.
      find: (row, { state }) => state.reports.filter((report) => report.advance_payment_id === row.id),
    },
    lines: {
      find: (row, { state }) => state.advance_payment_lines.filter((line) => line.advance_payment_id === row._id),
    },
    user: { find: (row, { state }) => person(byId(state.users, row.user_id)) },
    department: { find: (row, { state }) => byId(state.departments, row.department_id) },
  },
  workflow: { phases: { kind: 'phase' } },
  phase: { transitions: { kind: 'step' } },
  step: { responsables: {} },
  entity: { entityCompanyFields: { find: (row, { company }) => ofCompany(row.entity_company_fields, company) } },
  category: {
    children: { kind: 'category' },
    tariffs: {},
    categoryCompanyFields: { find: (row, { company }) => ofCompany(row.category_company_fields, company) },
  },
  allowance: { tariffs: {}, categoryCompanyFields: {} },
  paymentMethod: { entities: {} },
}

/** A record as it was asked for: `with` is a list like "card,alerts.alertLevel". */
export function related(kind: string, row: Row, wanted: string | undefined, scope: Scope): Row {
  // A kind without an entry has no known relations: its row is copied whole, and any name asked of
  // it is only warned about.
  const known = relations[kind] ?? {}
  const fields = { ...row }
  // Works on the copy, so the record in the state keeps its fields. A relation that the row itself
  // holds is removed as well, and comes back only if it is named.
  for (const [name, relation] of Object.entries(known)) delete fields[relation.field ?? snakeCase(name)]

  for (const [name, deeper] of branches(wanted)) {
    const relation = known[name]
    if (!relation) {
      console.warn(`[sandbox] nobody knows the relation "${name}" of "${kind}"`)
      // An unknown name costs a warning but not the answer; the other relations are still added.
      continue
    }
    const field = relation.field ?? snakeCase(name)
    // Reads from `row` and not from `fields`, where the value has just been deleted.
    const found = relation.find ? relation.find(row, scope) : row[field]
    // Without a kind the found record goes out as it is, and the rest of the path is dropped. Each
    // call uses up one name of the path, so records that refer to each other cannot make this run
    // on forever.
    const load = (one: Row) => (one && relation.kind ? related(relation.kind, one, deeper, scope) : one)
    // For "card,alerts.alertLevel" an expense gets `card` as one record and `alerts` as a list,
    // where each alert went through `related` with "alertLevel" and so carries `alert_level`.
    fields[field] = Array.isArray(found) ? found.map(load) : load(found)
  }
  return fields
}

/** "a.b,a.c,d" gives a: "b,c" and d: "". */
function branches(wanted = ''): Map<string, string> {
  const found = new Map<string, string>()
  for (const path of wanted.split(',').filter(Boolean)) {
    const [name = '', ...rest] = path.split('.')
    // Joins what earlier paths wanted of the same name with the new rest. Empty parts are filtered
    // out, so "a,a.b" gives "b" without a stray comma.
    found.set(name, [found.get(name), rest.join('.')].filter(Boolean).join(','))
  }
  return found
}

/**
 * `alertTypesCompany` becomes `alert_types_company`. A relation whose field is named otherwise has
 * to state it in `field`.
 */
const snakeCase = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)
