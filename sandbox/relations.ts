import type { Person, State } from './state.ts'

// biome-ignore lint/suspicious/noExplicitAny: records of every kind
type Row = any

interface Scope {
  state: State
  /** Who asks, and in which company. */
  user?: Person
  company?: number
}

interface Relation {
  /** The kind of the related records; without one they have no relations of their own. */
  kind?: string
  /** The answer's field, when it isn't the relation's name in snake case. */
  field?: string
  /** Where it is found, when the record doesn't hold it. */
  find?(row: Row, scope: Scope): Row
}

const byId = (list: Row[], id: unknown) => (id == null ? null : (list.find((row) => row.id === id) ?? null))

const person = (row: Row) => row && { id: row.id, name: row.name, email: row.email }

/** What `with` may name, by kind of record. Related records travel only when they are asked for. */
const relations: Record<string, Record<string, Relation>> = {
  user: {
    companies: {
      kind: 'company',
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
      find: (row, { state, company }) =>
        byId(state.roles, row.companies.find((link: Row) => link.id === company)?.id_role ?? row.id_role),
    },
    cards: { find: (row, { state }) => state.cards.filter((card) => card.user_id === row.id) },
    meActionsPermissions: { field: 'actions_permissions' },
    meReportStatusesPermissions: { field: 'report_statuses_permissions' },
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
  },
  alert: { alertLevel: {}, alertType: {}, alertTypesCompany: { kind: 'alertTypesCompany' } },
}

/** A record as it was asked for: `with` is a list like "card,alerts.alertLevel". */
export function related(kind: string, row: Row, wanted: string | undefined, scope: Scope): Row {
  const known = relations[kind] ?? {}
  const fields = { ...row }
  for (const [name, relation] of Object.entries(known)) delete fields[relation.field ?? snakeCase(name)]

  for (const [name, deeper] of branches(wanted)) {
    const relation = known[name]
    if (!relation) {
      console.warn(`[sandbox] nobody knows the relation "${name}" of "${kind}"`)
      continue
    }
    const field = relation.field ?? snakeCase(name)
    const found = relation.find ? relation.find(row, scope) : row[field]
    const load = (one: Row) => (one && relation.kind ? related(relation.kind, one, deeper, scope) : one)
    fields[field] = Array.isArray(found) ? found.map(load) : load(found)
  }
  return fields
}

/** "a.b,a.c,d" gives a: "b,c" and d: "". */
function branches(wanted = ''): Map<string, string> {
  const found = new Map<string, string>()
  for (const path of wanted.split(',').filter(Boolean)) {
    const [name = '', ...rest] = path.split('.')
    found.set(name, [found.get(name), rest.join('.')].filter(Boolean).join(','))
  }
  return found
}

const snakeCase = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)
