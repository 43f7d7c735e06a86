/*
 * Sets up four sample companies with their departments and roles, and tells where a person belongs
 * in one of them. Departments point to their company by company_id, and placeIn matches a person's
 * links against them to get the two ids that other records carry. The lists are functions and are
 * built anew at each call, but the tax models in them are imported objects: the Spanish one is the
 * same object in two companies, so a change made to it in place would show in both.
 */
import type { Company } from '../../src/core/records/company.ts'
import type { Department } from '../../src/core/records/department.ts'
import type { Role } from '../../src/core/records/role.ts'
import type { Person } from '../state.ts'
import { scaffolders } from './every_field.ts'
import { policy, policyPermissions } from './policy.ts'
import { canaryTaxModel, frenchTaxModel, portugueseTaxModel, spanishTaxModel } from './taxes.ts'
import { cardProgrammes } from './zel_cards.ts'

/** All that the app knows, but the first version of the usual routes, which the second replaces (Bristol has that). */
const everyFeature = [
  1, 2, 3, 4, 5, 8, 10, 11, 16, 17, 18, 21, 23, 24, 25, 26, 28, 29, 32, 33, 35, 40, 47, 48, 51, 53, 56, 57, 58,
]

/**
 * Wraps plain ids the way a license holds them: [1, 4, 8] becomes { features: [{ id: 1 }, { id: 4
 * }, { id: 8 }] }. The objects are new each time, so the two companies that take everyFeature
 * don't share a list.
 */
const features = (ids: number[]) => ({ features: ids.map((id) => ({ id })) })

/**
 * The ids are repeated as plain numbers in other places, such as company 11 in the advances and
 * the category fields, and have to change together. Only company 11 has a policy with its alerts
 * and card programmes. Its Portuguese tax model is listed but switched off, on a copy, so that the
 * imported model stays as it is. Company 12 is the one in pounds and miles, and it has no tax
 * model at all.
 */
export const companies = (): Company[] => [
  {
    id: 11,
    name: 'Brisaluz Ingeniería, S.L.',
    cif: 'B46718235',
    fiscal_address: 'Calle de la Paz, 24',
    postal_code: '46003',
    city: 'Valencia',
    country_id: 'ES',
    currency: 'EUR',
    distance_unit: 'KM',
    language: 'es',
    license_id: 4,
    license: features(everyFeature),
    active_tax_models: [spanishTaxModel, canaryTaxModel, { ...portugueseTaxModel, pivot: { active: false } }],
    alert_types_company: policy(),
    alert_types_permissions: policyPermissions(),
    zel_card_companies: cardProgrammes(),
    settings: {
      settings: {
        app: {
          mandatory_report_status_change_comments: 2,
          rates_alternative_source: 'travel',
          ocr_templates: true,
          usual_routes_different_routes: true,
          preselect_last_values: [{ field: 'cost_center_id', entities: [0, 1, 2, 3] }],
          help_menu: {
            label: { es: 'Ayuda de viajes', en: 'Travel help', fr: 'Aide aux voyages' },
            icon: 'icon-help',
            cards: [
              {
                icon: 'icon-doc',
                label: { es: 'Política de gastos', en: 'Expense policy' },
                description: { es: 'Qué se paga, y hasta cuánto', en: 'What is paid back, and how much' },
                url: '/sandbox/pages/policy',
                in_app: true,
              },
              {
                icon: 'icon-bell',
                label: { es: 'Teléfono de urgencias', en: 'Emergency phone' },
                url: 'tel:+34960000000',
              },
            ],
          },
        },
        global: {},
      },
    },
  },
  {
    id: 12,
    name: 'Harbour & Finch Ltd',
    cif: 'GB731846233',
    fiscal_address: '18 Lantern Quay',
    postal_code: 'BS1 6XL',
    city: 'Bristol',
    country_id: 'GB',
    currency: 'GBP',
    distance_unit: 'MI',
    language: 'en',
    license_id: 2,
    license: features([1, 3, 4, 8, 16, 22, 24]),
    active_tax_models: [],
    settings: {
      settings: {
        app: {
          app_customization: {
            'main-color': '#FFD166',
            'main-color-contrast': '#0B3C49',
            'basic-color': '#0B3C49',
            'navigation-color': '#0B3C49',
            'header-navigation-color': '#0B3C49',
            'header-navigation-contrast-color': '#FFFFFF',
            menu_header_background_color: '#0B3C49',
            menu_header_text_color: '#FFFFFF',
            'menu-accented-color': '#FFD166',
            'accept-button': '#FFD166',
            'accept-button-contrast': '#0B3C49',
            'complete-status-color': '#7BD389',
            'asset-hue-rotation': 'hue-rotate(60deg)',
            customStatusBarColor: '#0B3C49',
          },
        },
        global: {},
      },
    },
  },
  {
    id: 13,
    name: 'Atelier Canopée',
    cif: 'FR40844371203',
    fiscal_address: '7 rue des Tanneurs',
    postal_code: '69005',
    city: 'Lyon',
    country_id: 'FR',
    currency: 'EUR',
    distance_unit: 'KM',
    language: 'fr',
    license_id: 1,
    license: features([1, 4, 8]),
    active_tax_models: [frenchTaxModel],
    settings: { settings: { app: {}, global: {} } },
  },
  {
    id: scaffolders,
    name: 'Andamios Ibaizabal, S.A.',
    cif: 'A48213078',
    fiscal_address: 'Camino de Zorrotza, 9',
    postal_code: '48013',
    city: 'Bilbao',
    country_id: 'ES',
    currency: 'EUR',
    distance_unit: 'KM',
    language: 'es',
    license_id: 4,
    license: features(everyFeature),
    active_tax_models: [spanishTaxModel],
    settings: { settings: { app: { activate_dextano: true }, global: {} } },
  },
]

/**
 * Ids must be unique across companies, not just within one: a person's links are matched by id
 * alone, so a number used twice would place somebody in both. Company 13 has no department, and
 * its people get null for it.
 */
export const departments = (): Department[] => [
  { id: 21, name: 'Ingeniería', company_id: 11 },
  { id: 22, name: 'Comercial', company_id: 11 },
  { id: 23, name: 'Administración', company_id: 11 },
  { id: 24, name: 'Design', company_id: 12 },
  { id: 25, name: 'Montaje', company_id: scaffolders },
]

/** Where a person works in a company; records carry it. */
export function placeIn({ companies, departments: links }: Person, company_id: number) {
  // A person's links to departments of all their companies lie in one list, so it takes the
  // company's own departments to tell which link counts. The links are renamed because their name
  // would hide the function called here.
  const own = departments().filter((one) => one.company_id === company_id)
  // The person's first link within the company wins. Somebody linked to 22 and 24 gets 22 in
  // company 11, 24 in company 12 and null in 13. The cost centre comes from the link to the
  // company itself, and is null too if there is none.
  return {
    department_id: links.find((link) => own.some((one) => one.id === link.id))?.id ?? null,
    cost_center_id: companies.find((link) => link.id === company_id)?.cost_center_id ?? null,
  }
}

/**
 * Turns a yes or no into the 1 and 0 of a permission. `show` is 1 either way, so role 5 can look
 * at everything listed below but not add, change or delete. Approving isn't told apart here: role
 * 3 gets the same numbers as 1, 2 and 4.
 */
const may = (on_v2: string, allowed: boolean) => ({
  on_v2,
  show: 1,
  store: +allowed,
  update: +allowed,
  destroy: +allowed,
})

/** 3 and 5 approve nothing. */
export const roles = (): Role[] =>
  (
    [
      [1, 'Administrador', true],
      [2, 'Responsable', true],
      [3, 'Empleado', true],
      [4, 'Contabilidad', true],
      [5, 'Consulta', false],
    ] as const
  ).map(([id, name, changes]) => ({
    id,
    name,
    permissions: ['expenses', 'reports', 'advance-payments'].map((kind) => may(kind, changes)),
  }))
