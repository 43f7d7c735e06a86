import { caller, companyId } from '../access.ts'
import { notFound, ok } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { listed } from '../lists.ts'
import { related } from '../relations.ts'
import type { Catalogues } from '../state.ts'

/** Lists that the company keeps and the phone only reads. */
const lists: Record<string, [list: keyof Catalogues, kind: string]> = {
  'report-status': ['report_statuses', 'status'],
  workflows: ['workflows', 'workflow'],
  'report-types': ['report_types', 'reportType'],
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

const requests = Object.entries(lists).flatMap(([path, [list, kind]]) => [
  [`GET /api/${path}`, (call: Call) => listed(call, ofCompany(call, list), (row) => shown(call, kind, row))],
  [
    `GET /api/${path}/:id`,
    (call: Call) => {
      const rows = ofCompany(call, list)
      const row = [...rows, ...rows.flatMap((one) => one.children ?? [])].find((one) => `${one.id}` === call.params.id)
      if (!row) throw notFound()
      return ok(shown(call, kind, row))
    },
  ],
])

export const catalogues: Requests = {
  ...Object.fromEntries(requests),

  'GET /api/departments': (call) => {
    const company = companyId(call)
    return listed(
      call,
      call.state.departments.filter((one) => one.company_id === company),
    )
  },

  'GET /api/entities/:id/fields': (call) => {
    const entity = call.state.entities.find((one) => `${one.id}` === call.params.id)
    if (!entity) throw notFound()
    return ok(shown(call, 'entity', entity))
  },

  /** A company without related fields has nothing here. */
  'POST /api/get-all-relationship-values': (call) => {
    const rows = companyId(call) === 11 ? call.state.field_relationships : []
    const { entity_id } = call.fields
    const found = rows.filter((row) => entity_id === undefined || [null, Number(entity_id)].includes(row.entity_id))
    if (found.length === 0) throw notFound()
    return ok(found)
  },
}

/** The countries are asked for before there is a company. */
function ofCompany(call: Call, list: keyof Catalogues) {
  const company = list === 'countries' ? caller(call) && undefined : companyId(call)
  // biome-ignore lint/suspicious/noExplicitAny: rows of every kind
  const rows: any[] = call.state[list]
  return rows.filter((row) => row.company_id === undefined || row.company_id === company)
}

const shown = (call: Call, kind: string, row: object) => related(kind, row, call.query.with, { state: call.state })
