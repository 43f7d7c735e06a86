import { beforeEach, expect, test } from 'vitest'
import { keyValues, saveJSONInLocalStorage } from '../core/storage'
import { getExpenseFilters } from '../expenses/lists/company_filters'
import { menuEntries } from './side_menu_entries'

import.meta.glob('../*/index.ts', { eager: true })

const EMPLOYEE = 3
const VALIDATOR = 2

/** Somebody who sees everything; each case takes something away. */
const everything = {
  features: [8, 11, 17, 21, 26, 29],
  role: VALIDATOR as number | undefined,
  tariff: 4,
  may: ['reconcile', 'app_conciliation', 'show_advance_payments'],
  mayReviewAdvances: true,
  cards: 1,
  cardDigits: '4821' as string | false,
  settings: {} as Record<string, unknown>,
  expensesByType: {} as Record<string, unknown>,
  isDelegated: false,
}

function become(change: Partial<typeof everything>) {
  const person = { ...everything, ...change }
  const company = {
    id: 7,
    pivot: { app_access: 1, allowance_tariff_id: person.tariff },
    license: { features: person.features.map((id) => ({ id })) },
    action_permissions: { show_advance_payments: { granted: person.mayReviewAdvances } },
  }
  saveJSONInLocalStorage([company], 'allCompanies')
  saveJSONInLocalStorage(
    {
      active_company: null,
      companies: [company],
      id_role: person.role,
      cards: Array(person.cards).fill({ active: 1, product_id: 1 }),
      actions_permissions: person.may.map((action) => ({ action, grant: 1 })),
      settings: { settings: { app: person.settings } },
    },
    'current_user',
  )
  saveJSONInLocalStorage(person.cardDigits ? [{ card_pan_last_four_digits: person.cardDigits }] : [], 'zel_cards')
  if (person.isDelegated) saveJSONInLocalStorage({ id: 3 }, 'delegatee_data')
  return menuEntries({
    unreadPushNotifications: 0,
    unreadPushNotificationsBadgeColor: '',
    type_id: -1,
    expensesByType: person.expensesByType,
  })
}

const nameOf = ({ label }: { label: string }) => label.replace('lang-', '')
const names = (entries: ReturnType<typeof menuEntries>): string =>
  entries
    .map(({ group, ...entry }) => nameOf(entry) + (group ? `(${group.entries.map(nameOf).join(' ')})` : ''))
    .join(' ')

beforeEach(() => keyValues.removeItem('delegatee_data'))

const EXPENSES = 'all-my-expenses(tickets bills kilometres allowances)'
const TEAM = 'my-team(reports advance-payments)'
const CARD = 'my-zel-card'

test.each<[string, Partial<typeof everything>, string]>([
  ['everything', {}, `${EXPENSES} reports ${TEAM} ${CARD} conciliation advance-payments`],
  ['an employee', { role: EMPLOYEE }, `${EXPENSES} reports ${CARD} conciliation advance-payments`],
  [
    'a reviewer of reports',
    { mayReviewAdvances: false },
    `${EXPENSES} reports my-team ${CARD} conciliation advance-payments`,
  ],
  ['a plan without extras', { features: [] }, 'all-my-expenses(tickets bills kilometres) reports'],
  [
    'no tariff, but an allowance from before',
    { features: [], tariff: -1, expensesByType: { 4: [] } },
    `${EXPENSES} reports`,
  ],
  ['no cards', { cards: 0, cardDigits: false }, `${EXPENSES} reports ${TEAM} advance-payments`],
  ['no permissions', { may: ['reconcile'] }, `${EXPENSES} reports ${TEAM} ${CARD}`],
  ['a delegated session', { isDelegated: true }, `${EXPENSES} reports advance-payments`],
  [
    'one that may reconcile',
    { isDelegated: true, settings: { has_conciliations_in_delegatee_mode: true } },
    `${EXPENSES} reports conciliation advance-payments`,
  ],
  [
    'hidden lists, and help of the company',
    { features: [], settings: { hidden_menu_items: ['tickets', 'invoices'], help_menu: { label: { es: 'Ayuda' } } } },
    'all-my-expenses(kilometres) reports external-links',
  ],
])('%s', (_name, change, expected) => {
  expect(names(become(change))).toBe(expected)
})

test("the lists keep the company's filters, whatever characters they hold", () => {
  become({ settings: { expense_filters: { reportStatus: [1], name: '"><b>' } } })
  expect(JSON.parse(getExpenseFilters('km'))).toEqual([
    { name: 'reportStatus', statusIds: [1] },
    { name: 'name', value: '"><b>' },
    { name: 'type', value: [2] },
  ])
})
