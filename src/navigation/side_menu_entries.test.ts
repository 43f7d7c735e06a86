import { difference } from 'lodash-es'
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
  settings: { help_menu: { label: { es: 'Ayuda' } } } as Record<string, unknown>,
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
      settings: { settings: { app: { ...everything.settings, ...change.settings } } },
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

/** From the top; what lies in a group has its name before its own. */
const namesIn = (entries: ReturnType<typeof menuEntries>): string[] =>
  entries.flatMap(({ label, group }) =>
    [label, ...(group?.entries ?? []).map((entry) => `${label}/${entry.label}`)].map((name) =>
      name.replaceAll('lang-', ''),
    ),
  )

beforeEach(() => keyValues.removeItem('delegatee_data'))

const TEAM_LISTS = ['my-team/reports', 'my-team/advance-payments']
const TEAM = ['my-team', ...TEAM_LISTS]
const EXTRAS = [...TEAM, 'my-zel-card', 'conciliation', 'advance-payments']
const EXPENSES = ['tickets', 'bills', 'kilometres', 'allowances'].map((name) => `all-my-expenses/${name}`)
const all = ['all-my-expenses', ...EXPENSES, 'reports', ...EXTRAS, 'external-links']

test.each<[string, Partial<typeof everything>, missing: string[]]>([
  ['everything', {}, []],
  ['an employee', { role: EMPLOYEE }, TEAM],
  ['a reviewer of reports', { mayReviewAdvances: false }, TEAM_LISTS],
  ['a plan without extras', { features: [] }, ['all-my-expenses/allowances', ...EXTRAS]],
  ['no tariff, but an allowance from before', { features: [], tariff: -1, expensesByType: { 4: [] } }, EXTRAS],
  ['no cards', { cards: 0, cardDigits: false }, ['my-zel-card', 'conciliation']],
  ['no permissions', { may: ['reconcile'] }, ['conciliation', 'advance-payments']],
  ['a delegated session', { isDelegated: true }, [...TEAM, 'my-zel-card', 'conciliation']],
  [
    'a delegated session that may reconcile',
    { isDelegated: true, settings: { has_conciliations_in_delegatee_mode: true } },
    [...TEAM, 'my-zel-card'],
  ],
  ['hidden lists', { settings: { hidden_menu_items: ['tickets', 'invoices'] } }, EXPENSES.slice(0, 2)],
  ['a company without help of its own', { settings: { help_menu: undefined } }, ['external-links']],
])('%s', (_name, change, missing) => {
  expect(namesIn(become(change))).toEqual(difference(all, missing))
})

test("the lists keep the company's filters, whatever characters they hold", () => {
  become({ settings: { expense_filters: { reportStatus: [1], name: '"><b>' } } })
  expect(JSON.parse(getExpenseFilters('km'))).toEqual([
    { name: 'reportStatus', statusIds: [1] },
    { name: 'name', value: '"><b>' },
    { name: 'type', value: [2] },
  ])
})
