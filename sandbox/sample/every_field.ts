/*
 * Supplies the form fields that belong to company 14, with the list items and master-slave rows
 * those fields need. `everyField` and `everyCategoryField` hold the definitions, while `offered`
 * feeds both the items of `everyList` and most rows of `everyRelationship`, so that their codes
 * agree. An `external_list` field is tied to its items by its key, which therefore has to be a key
 * of `offered` too. Many codes come from array positions, so an entry inserted before others
 * renames those after it. The items are built once, when the module loads; the relationship rows
 * are built again on each call.
 */
import type { CustomField, ExternalListItem, FieldRelationshipRow } from '../../src/core/records/field.ts'
import { daysAgo, stamp } from './dates.ts'
import { everybody, labelled, must, permitted } from './permissions.ts'

/** The scaffolders, who ask their people for everything that a form can ask for. */
export const scaffolders = 14

/**
 * The entry for role 2, bound to this one company. The permission sets below reuse it by
 * spreading, so a change here reaches the fields that bosses alone see as well as those that
 * employees must fill.
 */
const bosses = { role_id: 2, company_id: scaffolders, show: true, edit: true, mandatory: false, show_in_list: true }
/**
 * The second entry starts as a copy of the first and turns it round for role 0 in no particular
 * company: `show` and `edit` become false, while `mandatory` and `show_in_list` keep the values of
 * `bosses`.
 */
const ofBosses = { permissions: [bosses, { ...bosses, role_id: 0, company_id: null, show: false, edit: false }] }
/** Employees have to fill it; their bosses may. */
const mustForEmployees = { permissions: [bosses, ...must.permissions] }
/**
 * For the fields whose value is a placeholder such as `$user.email` or `$company.name`: the value
 * is given, and the person filling the form may not edit it.
 */
const locked = permitted({ edit: false })

/** A client has contracts, a contract has tasks; without a client there is nothing to choose. */
const chain: CustomField[] = [
  {
    key: 'client',
    field_type: 'external_list',
    label: labelled('Cliente', 'Client'),
    search: true,
    relationship: [{ slave: 'contract', dependency: 'strict' }],
    ...everybody,
  },
  {
    key: 'contract',
    field_type: 'external_list',
    label: labelled('Contrato', 'Contract'),
    search: true,
    relationship: [
      { master: 'client', dependency: 'strict' },
      { slave: 'task', dependency: 'mid' },
    ],
    ...everybody,
  },
  {
    key: 'task',
    field_type: 'external_list',
    label: labelled('Trabajos', 'Tasks'),
    multiple: true,
    max: 3,
    relationship: [{ master: 'contract', dependency: 'mid' }],
    ...everybody,
  },
]

/**
 * Shared by the expense and the report forms. The codes return as master values in
 * `everyRelationship`, and `BI` is also the default zone of a report, so a renamed code has to
 * change in all these places.
 */
const zones = [
  { value: 'BI', label: labelled('Bizkaia', 'Biscay') },
  { value: 'VI', label: labelled('Álava', 'Alava') },
]
/**
 * Each code is the slave value of one zone row in `everyRelationship`: ZOR and BAR belong to BI,
 * JUN to VI. A new warehouse needs its row there as well.
 */
const warehouses = [
  { value: 'ZOR', label: labelled('Zorrotza', 'Zorrotza') },
  { value: 'BAR', label: labelled('Barakaldo', 'Barakaldo') },
  { value: 'JUN', label: labelled('Júndiz', 'Jundiz') },
]

/**
 * A dependency is written on both of its ends, as `slave` on the master and as `master` on the
 * slave, with the same strength; change the two together. Masters stand before their slaves. The
 * `date` entry has neither type nor label because its key is that of a default field in fields.ts,
 * to which it adds a relationship; `ticket_num` in form 1 works the same way.
 */
const ofExpenses: CustomField[] = [
  {
    key: 'site',
    field_type: 'external_list',
    label: labelled('Obra', 'Site'),
    search: true,
    ...mustForEmployees,
  },
  ...chain,
  {
    key: 'zone',
    field_type: 'select',
    label: labelled('Zona', 'Zone'),
    options: zones,
    relationship: [{ slave: 'warehouse', dependency: 'low' }],
    ...everybody,
  },
  {
    key: 'warehouse',
    field_type: 'select',
    label: labelled('Almacén', 'Warehouse'),
    options: warehouses,
    relationship: [{ master: 'zone', dependency: 'low' }],
    ...everybody,
  },
  {
    key: 'rechargeable',
    field_type: 'checkbox',
    label: labelled('Se cobra al cliente', 'Charged to the client'),
    label_on_top: true,
    value: false,
    relationship: [{ slave: 'order_number', dependency: 'low' }],
    ...everybody,
  },
  {
    key: 'order_number',
    field_type: 'text',
    label: labelled('Número de pedido', 'Order number'),
    relationship: [{ master: 'rechargeable', dependency: 'low' }],
    ...everybody,
  },
  // The day decides which campaigns one can choose.
  { key: 'date', showTime: true, relationship: [{ slave: 'campaign', dependency: 'mid' }], ...must },
  {
    key: 'campaign',
    field_type: 'external_list',
    label: labelled('Campaña', 'Campaign'),
    relationship: [{ master: 'date', dependency: 'mid', format_date: 'YYYY' }],
    ...everybody,
  },
  {
    key: 'people',
    field_type: 'number',
    label: labelled('Personas', 'People'),
    min: 1,
    max: 12,
    decimals: 0,
    value: 1,
    ...everybody,
  },
  { key: 'hours', field_type: 'number', label: labelled('Horas', 'Hours'), decimals: 2, ...everybody },
  { key: 'work_date', field_type: 'date', label: labelled('Día del trabajo', 'Day of the work'), ...everybody },
  { key: 'work_time', field_type: 'time', label: labelled('Hora del trabajo', 'Time of the work'), ...everybody },
  {
    key: 'shift',
    field_type: 'radio',
    label: labelled('Turno', 'Shift'),
    value: 'day',
    options: [
      { value: 'day', label: labelled('De día', 'Day') },
      { value: 'night', label: labelled('De noche', 'Night') },
    ],
    ...everybody,
  },
  {
    key: 'machine',
    field_type: 'external_list',
    label: labelled('Máquina', 'Machine'),
    search: true,
    custom: true,
    ...everybody,
  },
  {
    key: 'tools',
    field_type: 'external_list',
    label: labelled('Herramientas', 'Tools'),
    search: true,
    multiple: true,
    custom: true,
    min: 1,
    max: 4,
    ...everybody,
  },
  {
    key: 'crew',
    field_type: 'dynamic_list',
    label: labelled('Cuadrilla', 'Crew'),
    max: 6,
    fields: [
      { key: 'name', label: labelled('Nombre', 'Name'), mandatory: true },
      { key: 'date', label: labelled('Día', 'Day') },
      { key: 'time', label: labelled('Hora', 'Time') },
    ],
    ...everybody,
  },
  { key: 'remarks', field_type: 'textarea', label: labelled('Observaciones', 'Remarks'), ...everybody },
  { key: 'filed_by', field_type: 'text', label: labelled('Lo anota', 'Filed by'), value: '$user.email', ...locked },
  { key: 'budget_line', field_type: 'text', label: labelled('Partida', 'Budget line'), ...ofBosses },
  {
    key: 'old_code',
    field_type: 'text',
    label: labelled('Código antiguo', 'Old code'),
    is_deleted: true,
    ...everybody,
  },
]

/**
 * Here `client` stands alone, without the contract and task that hang from it in `chain`. Its
 * default `CL-102` is the second entry of `clients`, since codes start at 101; reordering that
 * array would silently choose another client.
 */
const ofReports: CustomField[] = [
  { key: 'client', field_type: 'external_list', label: labelled('Cliente', 'Client'), value: 'CL-102', ...must },
  { key: 'company_name', field_type: 'text', label: labelled('Empresa', 'Company'), value: '$company.name', ...locked },
  { key: 'urgent', field_type: 'checkbox', label: labelled('Es urgente', 'Urgent'), ...everybody },
  { key: 'zone', field_type: 'select', label: labelled('Zona', 'Zone'), options: zones, value: 'BI', ...everybody },
  {
    key: 'tools',
    field_type: 'external_list',
    label: labelled('Herramientas', 'Tools'),
    multiple: true,
    search: true,
    ...everybody,
  },
  {
    key: 'visits',
    field_type: 'dynamic_list',
    label: labelled('Visitas', 'Visits'),
    fields: [
      { key: 'place', label: labelled('Lugar', 'Place'), mandatory: true },
      { key: 'date', label: labelled('Día', 'Day') },
      { key: 'time', label: labelled('Hora', 'Time') },
    ],
    ...everybody,
  },
  { key: 'budget_line', field_type: 'text', label: labelled('Partida', 'Budget line'), ...ofBosses },
]

/** By the id of the form: receipt, invoice, mileage, report, allowance. */
export const everyField: Record<number, CustomField[]> = {
  0: ofExpenses,
  1: [...ofExpenses, { key: 'ticket_num', ...must }],
  2: chain,
  3: ofReports,
  4: chain,
}

/** Hiring a vehicle means naming it. */
export const everyCategoryField: Record<number, CustomField[]> = {
  7: [
    {
      key: 'machine',
      field_type: 'external_list',
      label: labelled('Vehículo', 'Vehicle'),
      search: true,
      custom: true,
      ...must,
    },
  ],
}

/**
 * The eight streets set the house numbers: the number rises by one each time the list has been
 * gone through, so street and number together are different for every site.
 */
const streets = ['Arenal', 'Bidebarrieta', 'Ercilla', 'Gran Vía', 'Iparraguirre', 'Ledesma', 'Licenciado Poza', 'Ripa']
/**
 * Five kinds against eight streets: as the two counts share no factor, a pair of work and street
 * comes back only after 40 sites.
 */
const works = ['Fachada', 'Cubierta', 'Patio', 'Andamio colgante', 'Torre']

/**
 * Each client yields one code and two contracts. The first gives CL-101 with CO-101-1, labelled
 * with last year, and CO-101-2, labelled with this year.
 */
const clients = [
  'Ayuntamiento de Getxo',
  'Comunidad Ercilla 14',
  'Construcciones Urola',
  'Museo del Puerto',
  'Puerto Viejo, S.A.',
]
/**
 * The first task goes to every contract and the other four are dealt out in turn.
 * `everyRelationship` reads positions 0 to 4, so the list must keep at least five entries; a sixth
 * would be offered but tied to no contract.
 */
const tasks = ['Montaje', 'Desmontaje', 'Transporte', 'Revisión', 'Lona publicitaria']

/**
 * Read once, at load. Contracts and campaigns are named after it, so the sample stays recent; in
 * 2025 the campaigns would be 2024-p, 2024-o, 2025-p and 2025-o.
 */
const year = new Date().getFullYear()

/** What each list offers, as value and label. One has as many sites as a firm has had in thirty years. */
const offered = (): Record<string, [value: string, label: string][]> => ({
  site: Array.from({ length: 5000 }, (_, index) => {
    // Index 8 is back at the first street with the next number: OB-10009, "Andamio colgante,
    // Arenal 2". The last one, index 4999, is OB-15000, "Torre, Ripa 625".
    const street = streets[index % streets.length]
    return [
      `OB-${10_001 + index}`,
      `${works[index % works.length]}, ${street} ${1 + Math.floor(index / streets.length)}`,
    ]
  }),
  client: clients.map((label, index) => [`CL-${101 + index}`, label]),
  contract: clients.flatMap((client, index) =>
    [1, 2].map((turn): [string, string] => [`CO-${101 + index}-${turn}`, `${client}, ${year - 2 + turn}`]),
  ),
  task: tasks.map((label, index) => [`TR-${101 + index}`, label]),
  campaign: [year - 1, year].flatMap((one) =>
    ['primavera', 'otoño'].map((season): [string, string] => [`${one}-${season[0]}`, `Campaña de ${season} ${one}`]),
  ),
  machine: ['Montacargas 1', 'Montacargas 2', 'Camión grúa'].map((label, index) => [`MQ-${101 + index}`, label]),
  tools: ['Arnés', 'Llave de andamio', 'Nivel láser', 'Polea', 'Red de seguridad', 'Taladro'].map((label, index) => [
    `HE-${101 + index}`,
    label,
  ]),
})

/**
 * Flattens the lists in the order of the keys in `offered`, and the ids follow that order. The
 * sites take 1001 to 6000, so the first client is 6001; another number of sites would move the ids
 * of all the other lists.
 */
const items = Object.entries(offered()).flatMap(([field, list]) =>
  list.map(([value, label]) => ({ field, value, label })),
)
/**
 * One stamp for all the items, taken at load, instead of thousands of equal ones.
 */
const created_at = stamp(daysAgo(200))
const everyItem = items.map((item, index) => ({
  id: 1001 + index,
  ...item,
  active: true,
  created_at,
  company_id: scaffolders,
}))

/** Made once: there are thousands, and nobody changes them. */
export const everyList = (): ExternalListItem[] => everyItem

/**
 * Fills in what the rows have in common: the company, and a null `entity_id`, which ties a row to
 * no single form. A null `master_value` stands for any master, as in the row that gives each
 * contract its assembly.
 */
const row = (
  [master_field, slave_field]: [string, string],
  master_value: string | null,
  slave_value: string | null,
  operation: 'filter' | 'disable' = 'filter',
) => ({ company_id: scaffolders, entity_id: null, master_field, slave_field, master_value, slave_value, operation })

/**
 * Turns the positions in `offered` into rows that link codes. The two contracts of a client lie
 * side by side, so client 1 (CL-102) takes the slice from 2 to 4: CO-102-1 and CO-102-2. Contract
 * 3 gets tasks 1 + (4 % 4) = 1 and 1 + (5 % 4) = 2, that is TR-102 and TR-103. A campaign's master
 * value is the first four characters of its code, the year, which matches the `YYYY` format in the
 * relationship of the `campaign` field.
 */
export function everyRelationship(): (FieldRelationshipRow & { company_id: number })[] {
  // The empty defaults are there for the type, as any key of a record may be absent. They do not
  // make the lists optional: `task[0]![0]` would throw on an empty one.
  const { client = [], contract = [], task = [], campaign = [] } = offered()
  return [
    ...client.flatMap(([value], index) =>
      contract.slice(index * 2, index * 2 + 2).map(([slave]) => row(['client', 'contract'], value, slave)),
    ),
    // Every contract has its assembly; the other tasks differ.
    row(['contract', 'task'], null, task[0]![0]),
    ...contract.flatMap(([value], index) =>
      [1, 2].map((turn) => row(['contract', 'task'], value, task[1 + ((index + turn) % 4)]![0])),
    ),
    ...campaign.map(([value]) => row(['date', 'campaign'], value.slice(0, 4), value)),
    row(['zone', 'warehouse'], 'BI', 'ZOR'),
    row(['zone', 'warehouse'], 'BI', 'BAR'),
    row(['zone', 'warehouse'], 'VI', 'JUN'),
    row(['rechargeable', 'order_number'], '1', null, 'disable'),
  ]
}
