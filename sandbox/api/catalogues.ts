/*
 * Serves the lists of a company through two routes for each entry of a table: the whole list, and
 * one row by its id. The table becomes request handlers once, when the module loads, and handlers
 * with rules of their own are spread after them, so they would win over a generated one of the
 * same route. List requests narrow the rows to the caller's company and then pass each row to
 * `related` with the relations that the query asks for.
 */
import { caller, companyId } from '../access.ts'
import { notFound, ok } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { listed } from '../lists.ts'
import { ofCompany, related } from '../relations.ts'
import type { Catalogues } from '../state.ts'

/** Lists that the company keeps and the phone only reads. */
const lists: Record<string, [list: keyof Catalogues, kind: string]> = {
  'report-status': ['report_statuses', 'status'],
  workflows: ['workflows', 'workflow'],
  'report-types': ['report_types', 'reportType'],
  departments: ['departments', 'department'],
  entities: ['entities', 'entity'],
  categories: ['categories', 'category'],
  'cost-centers': ['cost_centers', 'costCenter'],
  countries: ['countries', 'country'],
  'tax-model': ['tax_models', 'taxModel'],
  'payment-methods': ['payment_methods', 'paymentMethod'],
  'external-lists': ['external_lists', 'externalList'],
  allowances: ['allowances', 'allowance'],
  'vehicle-types': ['vehicle_types', 'vehicleType'],
  'advance-payment-statuses': ['advance_payment_statuses', 'status'],
}

/**
 * The entry `'tax-model': ['tax_models', 'taxModel']` yields `GET /api/tax-model` and `GET
 * /api/tax-model/:id`, both reading `state.tax_models`.
 */
const requests = Object.entries(lists).flatMap(([path, [list, kind]]) => [
  [`GET /api/${path}`, (call: Call) => listed(call, rowsOf(call, list), (row) => shown(call, kind, row))],
  [`GET /api/${path}/:id`, (call: Call) => ok(shown(call, kind, named(call, list)))],
])

export const catalogues: Requests = {
  ...Object.fromEntries(requests),

  'GET /api/entities/:id/fields': (call) => {
    // Set on the query itself, because `shown` reads it from there; a client that names its
    // relations keeps its own choice.
    call.query.with ??= 'entityCompanyFields'
    return ok(shown(call, 'entity', named(call, 'entities')))
  },

  /** There is nothing here for a company without related fields. */
  'POST /api/get-all-relationship-values': (call) => {
    const { entity_id } = call.fields
    const rows = ofCompany(call.state.field_relationships, companyId(call))
    if (rows.length === 0) throw notFound()
    // Rows whose entity_id is null go out whichever entity is asked for.
    const asked = rows.filter((row) => entity_id === undefined || [null, Number(entity_id)].includes(row.entity_id))
    return ok(asked.map(({ company_id, ...row }) => row))
  },
}

/** Somebody at the first login has no company yet, but already needs the countries. */
function companyOf(call: Call): number | undefined {
  const user = caller(call)
  return user.companies.length > 0 ? companyId(call, user) : undefined
}

const rowsOf = (call: Call, list: keyof Catalogues) => ofCompany(call.state[list], companyOf(call))

function named(call: Call, list: keyof Catalogues) {
  const rows = rowsOf(call, list)
  // Children are searched too, one level deep and after the top rows. Ids are compared as text
  // because a route parameter is text.
  const found = [...rows, ...rows.flatMap((row) => row.children ?? [])].find((row) => `${row.id}` === call.params.id)
  if (!found) throw notFound()
  return found
}

const shown = (call: Call, kind: string, row: object) =>
  related(kind, row, call.query.with, { state: call.state, company: companyOf(call) })
