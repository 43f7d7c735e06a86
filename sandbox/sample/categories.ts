/*
 * Builds the sample's tree of expense categories and its allowances, with the sums that limit the
 * former and that the latter pay. The category builder fills in what the table leaves out and ties
 * children to their parent, while two small helpers make the tariffs. The lookups at the end read
 * those tariffs back: worthOf finds one amount by allowance and tariff, and limitsIn flattens a
 * tree that it is given, parents before their children, into a list of limits.
 */
import type { Allowance } from '../../src/core/records/allowance.ts'
import type { Category, Tariff } from '../../src/core/records/category.ts'
import type { CustomField } from '../../src/core/records/field.ts'
import { everyCategoryField, scaffolders } from './every_field.ts'
import { everybody, labelled, must } from './permissions.ts'

/**
 * The limits all belong to tariff 51 and differ in max_amount alone. A category that doesn't use
 * this has an empty list of tariffs and so leaves no entry in limitsIn.
 */
const upTo = (max_amount: number): Tariff[] => [{ id: 51, name: 'Política general', pivot: { max_amount, pay_max: 0 } }]

type Details = Partial<Category> & { fields?: CustomField[] }

/**
 * Details replace the defaults above them, as when Peaje narrows entity_ids to [0]. A child is
 * built by its own call first and then adjusted by its parent's: Hotel, 151, starts with parent
 * null and business_category_id 0, since 151 is above 6, and category 5 sets both to 5.
 */
function category(id: number, name: string, icon: string, details: Details = {}): Category {
  // `fields` must not stay in `rest`, or it would end up on the record itself; it belongs under
  // the company's entry in category_company_fields. Children are held back because they are
  // rewritten below.
  const { fields = [], children = [], ...rest } = details
  // The order counts: what stands after `rest` can't be replaced by details. The fields in the
  // table are for company 11; the scaffolders get theirs by the category's id, or an empty list,
  // and that array is shared between calls, unlike the record around it.
  return {
    id,
    name,
    icon,
    parent: null,
    entity: 'Expense',
    tariffs: [],
    entity_ids: [0, 1],
    multicurrency: true,
    photo: false,
    business_category_id: id <= 6 ? id : 0,
    ...rest,
    children: children.map((child) => ({ ...child, parent: id, business_category_id: id })),
    category_company_fields: [
      { company_id: 11, fields },
      { company_id: scaffolders, fields: everyCategoryField[id] ?? [] },
    ],
  }
}

/** The first seven have the ids and glyphs that the app knows by itself. */
export const categories = (): Category[] => [
  category(0, 'Otros', 'icon-help'),
  category(1, 'Restauración', 'icon-catering', {
    children: [
      category(101, 'Desayuno', 'icon-catering'),
      category(102, 'Comida', 'icon-catering', { tariffs: upTo(18) }),
      category(103, 'Cena', 'icon-catering', { tariffs: upTo(30) }),
    ],
  }),
  category(2, 'Aparcamiento', 'icon-parking', { tariffs: upTo(20) }),
  category(3, 'Peaje', 'icon-toll', { entity_ids: [0], tax_ids: [10] }),
  category(4, 'Transporte', 'icon-transport', {
    children: [
      category(141, 'Tren', 'icon-transport'),
      category(142, 'Taxi', 'icon-transport'),
      category(143, 'Avión', 'icon-transport', { photo: true }),
      category(144, 'Otros transportes', 'icon-transport'),
    ],
  }),
  category(5, 'Alojamiento', 'icon-accommodation', {
    fields: [
      { key: 'nights', field_type: 'number', label: labelled('Noches', 'Nights'), min: 1, decimals: 0, ...everybody },
    ],
    children: [
      category(151, 'Hotel', 'icon-accommodation', { tariffs: upTo(110), photo: true }),
      category(152, 'Apartamento', 'icon-accommodation'),
    ],
  }),
  category(6, 'Gasolina', 'icon-gas', { paymentmethods_ids: [1, 2, 3] }),
  category(7, 'Alquiler vehículo', 'icon-transport', {
    entity_ids: [1],
    photo: true,
    // Such an expense always belongs to a report.
    fields: [{ key: 'report_id', ...must }],
  }),
  category(8, 'Material de oficina', 'icon-doc'),
  category(9, 'Teléfono e internet', 'icon-bell', { entity_ids: [1] }),
  category(10, 'Formación', 'icon-doc', {
    entity_ids: [1],
    fields: [
      {
        key: 'course_kind',
        field_type: 'select',
        label: labelled('Modalidad', 'Kind of course'),
        options: [
          { value: 'classroom', label: labelled('Presencial', 'In a classroom') },
          { value: 'online', label: labelled('A distancia', 'Online') },
        ],
        ...everybody,
      },
      {
        key: 'course_date',
        field_type: 'date',
        label: labelled('Fecha del curso', 'Date of the course'),
        ...everybody,
      },
      { key: 'course_time', field_type: 'time', label: labelled('Hora de inicio', 'It begins at'), ...everybody },
    ],
  }),
  category(11, 'Invitaciones', 'icon-catering', {
    tariffs: upTo(45),
    fields: [
      {
        key: 'attendees',
        field_type: 'dynamic_list',
        label: labelled('Asistentes', 'Attendees'),
        min: 1,
        max: 12,
        fields: [
          { key: 'name', label: labelled('Nombre', 'Name'), mandatory: true },
          { key: 'company', label: labelled('Empresa', 'Company') },
        ],
        ...everybody,
      },
    ],
  }),
  category(12, 'Mensajería', 'icon-pack'),
  category(13, 'Suscripciones', 'icon-sync', { entity_ids: [1], tax_model_ids: [1] }),
  category(14, 'Tasas y visados', 'icon-doc', { tax_model_ids: [] }),
]

/**
 * Exactly one of the two has to be the default, because worthOf falls back on it for people
 * without a tariff of their own.
 */
const worth = (spanish: number, senior: number) => [
  { id: 61, name: 'General', default: true, pivot: { amount: spanish } },
  { id: 62, name: 'Jefatura', default: false, pivot: { amount: senior } },
]

function allowance(id: number, name: string, photo: boolean, general: number, senior: number): Allowance {
  // `as const` keeps the entity a literal type; in a plain object it would widen to string.
  const known = { id, name, icon: 'icon-dieta', entity: 'Allowance' as const, photo, liquidable: true }
  return { ...known, tariffs: worth(general, senior), category_company_fields: [{ fields: [] }] }
}

export const allowances = (): Allowance[] => [
  allowance(201, 'Media dieta', false, 13.33, 18),
  allowance(202, 'Dieta completa', false, 26.67, 37.4),
  allowance(203, 'Dieta en el extranjero', false, 48.08, 66),
  allowance(204, 'Dieta con pernocta', true, 53.34, 72.5),
]

/** What an allowance pays under a tariff; without one of their own people have the company's. */
export function worthOf(id: number, tariff: number | null | undefined): number {
  // An unknown allowance gives an empty list here, and so 0 in the end instead of an error.
  const tariffs = allowances().find((one) => one.id === id)?.tariffs ?? []
  // The person's tariff comes first, then the default, also when the tariff given isn't among
  // these. For allowance 202, tariff 62 pays 37.4, and null or an unknown tariff pays 26.67.
  return (tariffs.find((one) => one.id === tariff) ?? tariffs.find((one) => one.default))?.pivot.amount ?? 0
}

/** What is paid back at most in each category; it stays with a report once it is approved. */
export const limitsIn = (tree: Category[]) => ({
  categories: tree
    .flatMap((one) => [one, ...(one.children ?? [])])
    .flatMap(({ id, tariffs = [] }) => tariffs.map(({ pivot }) => ({ id, pivot }))),
})
