/*
 * Provides the sample's accounts, the delegations between them and their cards, tied together by
 * user ids. Each person goes through one builder that lays the given details over the defaults of
 * an ordinary employee; approvers pass through a second layer first. The exported functions build
 * new records on each call, so a change to one result doesn't reach the next. An id changed among
 * the people must also be changed in the delegations and cards, and wherever other sample code
 * repeats it.
 */
import type { Card } from '../../src/core/records/card.ts'
import type { Delegation } from '../../src/core/records/user.ts'
import type { Person } from '../state.ts'
import { dayOf, daysAgo } from './dates.ts'

/**
 * The builder gives this to every account, and none of the people below replaces it, so they all
 * share it.
 */
export const password = 'Zelvanto-1'

/**
 * Id, name and email have no default and must be given. The rest replaces defaults as a whole, not
 * field by field: whoever passes companies must repeat access, role, tariff and cost center in
 * each entry, because nothing is merged from the default list.
 */
type Details = Partial<Person> & Pick<Person, 'id' | 'name' | 'email'>

/**
 * Turns plain names into granted permissions: 'reconcile' becomes { action: 'reconcile', grant: 1
 * }. An action left out of the list gets no entry at all, rather than one with grant 0.
 */
const actions = (granted: string[]) => granted.map((action) => ({ action, grant: 1 }))

/** A person with what a new account has, and the given details. */
export const newPerson = (details: Details): Person => ({
  password,
  host: 'es',
  login: 'password',
  active: true,
  failed_logins: 0,
  status_id: 2,
  id_role: 3,
  language: null,
  active_company: null,
  pop_checked: 1,
  tyc_checked: 1,
  company_type_id: 1,
  distance_unit_price: 0.26,
  companies: [{ id: 11, app_access: 1, id_role: 3, allowance_tariff_id: 61, cost_center_id: 301 }],
  departments: [{ id: 21, app_access: 1, id_role: 3 }],
  actions_permissions: actions([
    'show_travels',
    'show_advance_payments',
    'manage_zel_card_limits',
    'reconcile',
    'deconcile',
    'app_conciliation',
    'usual_routes_modify_km',
  ]),
  settings: { app: {}, global: {} },
  ...details,
})

/**
 * Role 2 has to be set in three places, on the person, in the company and in each department,
 * because the builder would otherwise leave 3 there. Department 22 comes on top of the usual 21.
 * The details are spread last, so they can still replace any of this.
 */
const approver = (details: Details): Person =>
  newPerson({
    id_role: 2,
    companies: [{ id: 11, app_access: 1, id_role: 2, allowance_tariff_id: 61, cost_center_id: 301 }],
    departments: [
      { id: 21, app_access: 1, id_role: 2 },
      { id: 22, app_access: 1, id_role: 2 },
    ],
    ...details,
  })

// biome-ignore format: names fill the lines
const colleagues = [
  'Adela Montes', 'Andrés Casals', 'Beatriz Luna', 'Carlos Ibarra', 'Celia Fuentes', 'Daniel Roca', 'Elisa Prado',
  'Esteban Mira', 'Fátima Ramos', 'Gonzalo Peña', 'Irene Soler', 'Iván Cano', 'Jorge Lara', 'Julia Bosch',
  'Laura Gisbert', 'Leo Marín', 'Lorena Vives', 'Manuel Tormo', 'Marina Costa', 'Mateo Rubio', 'Mónica Sanz',
  'Nerea Alonso', 'Olga Pons', 'Raúl Esteve', 'Sandra Gil', 'Sergio Moya', 'Teresa Blasco', 'Vera Climent',
]

/** The README tells who is who. */
export const people = (): Person[] => [
  newPerson({ id: 101, name: 'Lucía Ferrer', email: 'lucia@brisaluz.example', traveler_id: 901 }),
  approver({ id: 102, name: 'Marcos Vidal', email: 'marcos@brisaluz.example' }),
  newPerson({
    id: 103,
    name: 'Inés Robledo',
    email: 'ines@brisaluz.example',
    companies: [
      { id: 11, app_access: 1, id_role: 3, allowance_tariff_id: 62, cost_center_id: 302 },
      { id: 12, app_access: 1, id_role: 2, allowance_tariff_id: -1, cost_center_id: null },
    ],
    departments: [
      { id: 22, app_access: 1, id_role: 3 },
      { id: 24, app_access: 1, id_role: 2 },
    ],
  }),
  newPerson({ id: 104, name: 'Pau Serra', email: 'pau@brisaluz.example' }),
  newPerson({ id: 105, name: 'Hugo Prats', email: 'hugo@brisaluz.example', login: 'two-factor' }),
  newPerson({ id: 106, name: 'Aitana Mora', email: 'aitana@brisaluz.example', login: 'sign-on' }),
  newPerson({ id: 107, name: 'Bruno Sáez', email: 'bruno@brisaluz.example', pop_checked: 0, tyc_checked: 0 }),
  newPerson({
    id: 108,
    name: 'Clara Nieto',
    email: 'clara@nieto.example',
    status_id: 1,
    language: 'es',
    companies: [],
    departments: [],
  }),
  newPerson({ id: 109, name: 'Óscar Leal', email: 'oscar@brisaluz.example', active: false }),
  newPerson({
    id: 110,
    name: 'Elena Duarte',
    email: 'elena@brisaluz.example',
    companies: [{ id: 11, app_access: 0, id_role: 3, allowance_tariff_id: -1, cost_center_id: null }],
    departments: [],
  }),
  newPerson({
    id: 111,
    name: 'Camille Laurent',
    email: 'camille@canopee.example',
    host: 'fr',
    language: 'fr',
    companies: [{ id: 13, app_access: 1, id_role: 3, allowance_tariff_id: -1, cost_center_id: null }],
    departments: [],
  }),
  newPerson({ id: 112, name: 'Tomás Gil', email: 'tomas@brisaluz.example', status_id: 0 }),
  newPerson({ id: 113, name: 'Víctor Rey', email: 'victor@brisaluz.example', failed_logins: 5 }),
  newPerson({
    id: 114,
    name: 'Carmen Ortiz',
    email: 'carmen@brisaluz.example',
    id_role: 4,
    companies: [{ id: 11, app_access: 1, id_role: 4, allowance_tariff_id: null, cost_center_id: 303 }],
    departments: [{ id: 23, app_access: 1, id_role: 4 }],
  }),
  newPerson({
    id: 115,
    name: 'Nuria Campos',
    email: 'nuria@ibaizabal.example',
    companies: [{ id: 14, app_access: 1, id_role: 3, allowance_tariff_id: null, cost_center_id: 309 }],
    departments: [{ id: 25, app_access: 1, id_role: 3 }],
  }),
  newPerson({
    id: 116,
    name: 'Koldo Arrieta',
    email: 'koldo@ibaizabal.example',
    id_role: 2,
    companies: [{ id: 14, app_access: 1, id_role: 2, allowance_tariff_id: null, cost_center_id: 310 }],
    departments: [{ id: 25, app_access: 1, id_role: 2 }],
  }),
  newPerson({
    id: 117,
    name: 'Rosa Peris',
    email: 'rosa@brisaluz.example',
    id_role: 5,
    companies: [{ id: 11, app_access: 1, id_role: 5, allowance_tariff_id: 61, cost_center_id: 303 }],
    departments: [{ id: 23, app_access: 1, id_role: 5 }],
  }),
  newPerson({
    id: 118,
    name: 'Owen Pryce',
    email: 'owen@harbour.example',
    companies: [{ id: 12, app_access: 1, id_role: 3, allowance_tariff_id: -1, cost_center_id: null }],
    departments: [{ id: 24, app_access: 1, id_role: 3 }],
  }),
  ...colleagues.map((name, index) =>
    newPerson({
      id: 121 + index,
      name,
      email: `${plain(name).replace(' ', '.')}@brisaluz.example`,
      departments: [{ id: index % 3 === 0 ? 22 : 21, app_access: 1, id_role: 3 }],
    }),
  ),
]

/**
 * NFD splits an accented letter into the letter and its mark, and the marks are then dropped:
 * 'Mónica Sanz' becomes 'monica sanz', and 'ñ' becomes 'n'. The caller then replaces the first
 * space only, so a colleague with a third word in the name would keep a space in the email. This
 * constant may stand below its user because it is read only when the list is built, not while the
 * module loads.
 */
const plain = (name: string) => name.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()

/**
 * Who stands in comes first, who is represented second; swapping them turns the delegation round.
 * Both limits count days back, so the default runs from 20 days ago to 60 days ahead. With 90 and
 * 30, as in the last delegation of the list, the period is already over. The company is 11 in each
 * of them.
 */
const delegation = (delegatee_id: number, delegator_id: number, from = 20, to = -60): Delegation => ({
  delegatee_id,
  delegator_id,
  company_id: 11,
  date_from: dayOf(daysAgo(from)),
  date_to: dayOf(daysAgo(to)),
  app_access: 1,
})

/** Lucía and Pau stand in for each other; Pau for his head of department too. */
export const delegations = (): Delegation[] => [
  delegation(101, 104),
  delegation(104, 101),
  delegation(104, 102),
  delegation(101, 103, 90, 30),
]

/**
 * User 101 holds three cards, which differ in product, manual import and whether they are active;
 * 102 and 103 hold one each. The bank movements that nobody has recorded are booked on card 401 by
 * its number, so that id must stay in step with them.
 */
export const cards = (): (Card & { user_id: number })[] => [
  {
    id: 401,
    user_id: 101,
    name: 'Tarjeta de empresa',
    card_num: '4821',
    active: true,
    product_id: 1,
    manual_import: false,
  },
  {
    id: 402,
    user_id: 101,
    name: 'Tarjeta de viajes',
    card_num: '0937',
    active: true,
    product_id: 2,
    manual_import: true,
  },
  {
    id: 403,
    user_id: 101,
    name: 'Tarjeta antigua',
    card_num: '1175',
    active: false,
    product_id: 1,
    manual_import: false,
  },
  {
    id: 404,
    user_id: 102,
    name: 'Tarjeta de empresa',
    card_num: '6640',
    active: true,
    product_id: 1,
    manual_import: false,
  },
  {
    id: 405,
    user_id: 103,
    name: 'Tarjeta de empresa',
    card_num: '2208',
    active: true,
    product_id: 1,
    manual_import: false,
  },
]
