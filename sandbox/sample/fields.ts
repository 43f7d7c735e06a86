/*
 * Defines the forms of the sample: for each, the settings of its default fields and the fields
 * that companies 11 and 14 add. Those of company 11 are written here, while those of company 14
 * come from `everyField` by the id of the form. `externalLists` and `fieldRelationships` then give
 * the items and dependencies for the lists of company 11. Both start from `offered`, whose keys
 * must equal the keys of the `external_list` fields.
 */
import type { Entity } from '../../src/core/records/entity.ts'
import type { CustomField, DefaultField, ExternalListItem, FieldRelationshipRow } from '../../src/core/records/field.ts'
import { daysAgo, stamp } from './dates.ts'
import { everyField, scaffolders } from './every_field.ts'
import { everybody, hidden, labelled, must, permitted } from './permissions.ts'

/**
 * The base that the receipt, mileage and allowance forms spread. A later key replaces the whole
 * setting instead of merging into it: form 4 gives its own `amount`, and with that loses `min` and
 * the warning above 1500.
 */
const common: Record<string, DefaultField> = {
  amount: {
    ...must,
    decimals: 2,
    min: 0,
    max_warning: 1500,
    max_warning_msg: labelled('¿Seguro? Es mucho dinero.', 'Sure? That is a lot.'),
  },
  rate_amount: { ...everybody, decimals: 2, min: 0 },
  rate: { ...everybody, decimals: 6 },
  date: { ...must, showTime: true },
  name: everybody,
  comments: everybody,
  category: must,
  report_id: everybody,
  cost_center_id: everybody,
  department_id: everybody,
}

/**
 * Shared by forms 0 and 1. The invoice form spreads it first and then sets `cif` and `ticket_num`
 * to `must`; in the opposite order the optional settings would win.
 */
const receipt: Record<string, DefaultField> = {
  ...common,
  cif: everybody,
  ticket_num: everybody,
  taxes: everybody,
  payment_method: everybody,
  payment_method_id: must,
  recapitulative_invoice_external_id: hidden,
}

/**
 * For the forms that cover a stretch of time instead of one day, the report and the advance
 * payment.
 */
const period: Record<string, DefaultField> = { date_from: must, date_to: must }

/**
 * A pair declared from both ends: `project` names its slave and `phase` its master, with the same
 * dependency. The values that link them come from `fieldRelationships`.
 */
const projects: CustomField[] = [
  {
    key: 'project',
    field_type: 'external_list',
    label: labelled('Proyecto', 'Project'),
    search: true,
    multiple: false,
    custom: false,
    relationship: [{ slave: 'phase', dependency: 'mid' }],
    ...everybody,
  },
  {
    key: 'phase',
    field_type: 'external_list',
    label: labelled('Fase', 'Phase'),
    search: false,
    relationship: [{ master: 'project', dependency: 'mid' }],
    ...everybody,
  },
]

/**
 * Goes with the receipt and invoice forms only. The options of `client_kind` are written in place,
 * so this group needs nothing from `offered`.
 */
const billing: CustomField[] = [
  {
    key: 'billable',
    field_type: 'checkbox',
    label: labelled('Se factura al cliente', 'Billed to the client'),
    ...everybody,
  },
  {
    key: 'client_kind',
    field_type: 'radio',
    label: labelled('Cliente', 'Client'),
    options: [
      { value: 'public', label: labelled('Público', 'Public') },
      { value: 'private', label: labelled('Privado', 'Private') },
    ],
    ...permitted({ show_in_list: false }),
  },
  { key: 'reason', field_type: 'textarea', label: labelled('Motivo', 'Reason'), ...everybody },
]

/** Managers alone see it; it names the department's budget line. */
const budget: CustomField = {
  key: 'budget_line',
  field_type: 'text',
  label: labelled('Partida', 'Budget line'),
  permissions: [
    { role_id: 2, company_id: 11, show: true, edit: true, mandatory: false, show_in_list: false },
    { role_id: 0, show: false, edit: false, mandatory: false, show_in_list: false },
  ],
}

/**
 * Used by the report form alone. People may pick up to three, from the four in `offered`.
 */
const tags: CustomField = {
  key: 'tags',
  field_type: 'external_list',
  label: labelled('Etiquetas', 'Tags'),
  multiple: true,
  custom: true,
  search: true,
  max: 3,
  ...everybody,
}

/**
 * `own` goes to company 11 whatever the form is. Forms 5 and 6 have no entry in `everyField`, so
 * there company 14 gets an empty list instead of undefined.
 */
const entity = (id: number, name: string, fields: Record<string, DefaultField>, own: CustomField[]): Entity => ({
  id,
  name,
  fields,
  entity_company_fields: [
    { company_id: 11, fields: own },
    { company_id: scaffolders, fields: everyField[id] ?? [] },
  ],
})

/** The forms, by the ids that the app knows. */
export const entities = (): Entity[] => [
  entity(0, 'ticket', receipt, [...projects, ...billing, budget]),
  entity(1, 'factura', { ...receipt, cif: must, ticket_num: must }, [...projects, ...billing, budget]),
  entity(
    2,
    'km',
    {
      ...common,
      distance: { ...must, decimals: 2, min: 0 },
      unit_price: { ...permitted({ edit: false }), decimals: 3 },
      is_round_trip: everybody,
      vehicle_type_id: everybody,
      usual_route_id: everybody,
    },
    projects,
  ),
  entity(
    3,
    'report',
    {
      ...period,
      name: must,
      comments: everybody,
      report_type_id: everybody,
      cost_center_id: everybody,
      department_id: everybody,
      travel_id: everybody,
      advance_payment_id: everybody,
    },
    [tags],
  ),
  entity(4, 'dieta', { ...common, amount: { ...permitted({ edit: false }), decimals: 2 } }, projects),
  entity(
    5,
    'advance_payment',
    {
      ...period,
      name: must,
      comments: everybody,
      department_id: everybody,
      cost_center_id: everybody,
      report_ids: everybody,
    },
    [{ key: 'reason', field_type: 'textarea', label: labelled('Motivo', 'Reason'), ...must }],
  ),
  entity(
    6,
    'advance_payment_line',
    {
      name: must,
      amount: { ...must, decimals: 2, min: 0 },
      date: must,
      comments: everybody,
      payment_method_id: must,
      rate_amount: everybody,
      rate: everybody,
    },
    [],
  ),
]

/**
 * The order of keys and labels counts, because ids and codes are numbered straight through all
 * three lists. A seventh project would turn the first phase from PH-107 into PH-108 and shift
 * everything after it.
 */
const offered: Record<string, string[]> = {
  project: [
    'Depuradora de Sagunto',
    'Estación de metro Marítim',
    'Nave logística Ribarroja',
    'Paseo de la playa de Gandía',
    'Puente sobre el Júcar',
    'Rehabilitación del mercado de Alcoy',
  ],
  phase: ['Anteproyecto', 'Proyecto', 'Dirección de obra', 'Cierre'],
  tags: ['Urgente', 'Congreso', 'Obra', 'Cliente nuevo'],
}

/** What the company's lists offer; the last project is closed. */
export function externalLists(): ExternalListItem[] {
  // Each label keeps the key of its list, as the position in the flat array no longer tells where
  // it came from.
  const items = Object.entries(offered).flatMap(([field, labels]) => labels.map((label) => ({ field, label })))
  // Index 0 becomes id 701 with value PR-101, created 400 days ago; index 6, the first phase,
  // becomes 707 with PH-107, created 394 days ago. The closed project is recognised by its exact
  // label, so rewording it in `offered` alone would make it active.
  return items.map(({ field, label }, index) => ({
    id: 701 + index,
    field,
    label,
    value: `${field.slice(0, 2).toUpperCase()}-${101 + index}`,
    active: label !== 'Rehabilitación del mercado de Alcoy',
    created_at: stamp(daysAgo(400 - index)),
    company_id: 11,
  }))
}

/** The phases that each project has reached. */
export function fieldRelationships(): (FieldRelationshipRow & { company_id: number })[] {
  // Takes the finished items instead of the raw labels, so the rows carry the very codes that the
  // lists offer.
  const items = externalLists()
  const phases = items.filter((item) => item.field === 'phase')
  const master = items.filter((item) => item.field === 'project')
  // Gives each project two neighbouring phases, starting at its index modulo 3. Project 0 gets
  // phases 0 and 1, project 2 gets 2 and 3, and project 3 begins again at 0. With six projects
  // that makes twelve rows, including two for the closed one. The start reaches 2 at most, so four
  // phases are needed for every slice to be full.
  return master.flatMap((project, index) =>
    phases.slice(index % 3, (index % 3) + 2).map((phase) => ({
      company_id: 11,
      entity_id: null,
      master_field: 'project',
      slave_field: 'phase',
      master_value: project.value,
      slave_value: phase.value,
      operation: 'filter' as const,
    })),
  )
}
