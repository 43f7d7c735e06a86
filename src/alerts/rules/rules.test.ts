import { mapValues } from 'lodash-es'
import { beforeAll, expect, test, vi } from 'vitest'
import type { Alert } from '../../core/records/alert'
import type { Expense } from '../../core/records/expense'
import { type Modules, register } from '../../core/registry'
import { networkInfoProvider } from '../../core/requests/network_info'
import { saveJSONInLocalStorage } from '../../core/storage'
import * as paymentMethods from '../../expenses/payment/payment_methods'
import * as reconciliationStatus from '../../expenses/payment/reconciliation_status'
import * as sameDay from '../../expenses/same_day'
import { findCategory } from '../../masterdata/category_tree'
import { getCurrentUserRoleId } from '../../session/user/user_departments'
import { dayjs } from '../../ui/dates'
import { handleAlerts } from '../alerts'
import { findWarnings } from '../warnings'
import { rules } from '.'
import type { Checked, RuleContext } from './rule'
import { obtainMaxNumberOfElementsForDate } from './travel_days'

vi.spyOn(networkInfoProvider, 'isOnline').mockReturnValue(true)
beforeAll(() => {
  register('expenseController', sameDay as unknown as Modules['expenseController'])
  register('conciliationRepository', reconciliationStatus)
  register('paymentMethodController', paymentMethods as unknown as Modules['paymentMethodController'])
  register('userController', { getCurrentUserRoleId } as unknown as Modules['userController'])
  register('categoryRepository', { findCategory } as unknown as Modules['categoryRepository'])
  saveJSONInLocalStorage([{ id: 6, photo: true }], 'categories')
  vi.useFakeTimers({ now: new Date(2026, 4, 31, 12), toFake: ['Date'] })
  return () => vi.useRealTimers()
})

const moment = 'onExpenseSave'

/** One rule, as the company has configured it. */
function useRule(alert_types_id: number, config: object, active = true): void {
  const warning = { when: moment, active: true, message: { es: 'Uy' } }
  const type = {
    id: 90,
    company_id: 11,
    alert_types_id,
    active,
    element_type: 'App\\Model\\Report',
    alert_type: { id: alert_types_id, source: 'app', name: '', description: '' },
    alert_level: { id: 1, color: 'red' },
    config: { when: [moment, 'onReportUpdate'], warning, ...config },
  }
  const mayView = { alert_types_company_id: 90, responsable_type: 'App\\Model\\User', responsable_id: 7, view: 1 }
  const license = { features: [{ id: 18 }] }
  const company = { id: 11, license, alert_types_company: [type], alert_types_permissions: [mayView] }
  saveJSONInLocalStorage({ id: 7, active_company: 11, companies: [company] }, 'current_user')
  saveJSONInLocalStorage([type], 'alert_types_company')
}

const receipt = {
  _id: 'e1',
  user_id: 7,
  company_id: 11,
  type_id: 0,
  category_id: 5,
  report_id: 'r1',
  cif: 'B1',
  amount: 10,
  date: '2026-05-20 12:00:00',
}
const another = (more: object = {}, _id = 'e2') => ({ ...receipt, _id, id: _id, ...more }) as unknown as Expense
const withOthers = (...others: object[]) => ({ expenses: others.map((more, index) => another(more, `e${index + 2}`)) })
const may = (from: string, to: string, more = {}) => ({
  date_from: `2026-05-${from}`,
  date_to: `2026-05-${to}`,
  ...more,
})
const travel = { id: 'r1', ...may('18 07:00:00', '22 21:00:00') }
const picture = { local_path: 'a.jpg' }
const pending = { status_id: 0, category_id: 6 }

type Situation = [element: object, context?: object]
const cases: [kind: number, what: string, config: object, kept: Situation, broken: Situation][] = [
  [2, 'the amount', { threshold: 100 }, [{ amount: '100' }], [{ amount: '100.01' }]],
  [2, 'what was made for its company', { threshold: 1 }, [{ company_id: 12 }], [{ company_id: '11' }]],
  [
    2,
    'the amount for each of three people',
    { threshold: 12.02, custom_field_to_check: 'guests' },
    [{ amount: 36.06, custom_fields: { guests: [{}, {}] } }],
    [{ amount: 36.07, custom_fields: { guests: '2' } }],
  ],
  [
    4,
    'an empty report',
    { checkEmptyReport: true },
    [{ report_id: null }, { relatedElements: [another()] }],
    [{ report_id: null }, { relatedElements: [] }],
  ],
  [
    4,
    'a photo',
    { checkImages: true },
    [{}, { relatedElements: [another({ ...pending, remote_path: 'a' }), another({ status_id: 0 })] }],
    [{}, { relatedElements: [another(pending)] }],
  ],
  [
    4,
    'card movements',
    { checkConciliations: true },
    [{}, { relatedElements: [another(), another({ card_id: 7, conciliation_status: 1 })] }],
    [{}, { relatedElements: [another({ card_id: 7, conciliation_status: 0 })] }],
  ],
  [
    4,
    'a field of the report',
    { requiredFields: ['custom_fields.project'] },
    [{ custom_fields: { project: 0 } }],
    [{ custom_fields: { project: '' } }],
  ],
  [5, 'the age', { days: 30 }, [{ date: '2026-05-01 00:00:00' }], [{ date: '2026-04-30 23:59:59' }]],
  [
    6,
    'the number on a day',
    { numExpensesByCategoryAndDay: 2, entities_ids: [0] },
    [{}, withOthers({}, { category_id: 6 }, { date: '2026-05-21' }, { user_id: 8 })],
    [{}, withOthers({}, {})],
  ],
  [
    7,
    "a month's report",
    { scope: ['category'] },
    [{}, withOthers({}, { report_id: 'r2', category_id: 6 }, { report_id: 'r2', date: '2026-04-20' })],
    [{}, withOthers({ report_id: 'r2' })],
  ],
  [
    8,
    'what was read',
    { ocr_fields: ['amount', 'ocr.ticket_number'] },
    [{}, { ocr: { ...picture, amount: 0, ticket_num: '7' } }],
    [{}, { ocr: { ...picture, amount: 0, ticket_num: ' ' } }],
  ],
  [
    9,
    'the dates of the report',
    { use_standard: true },
    [{ date: '2026-05-22 21:00:00' }, { report: travel }],
    [{ date: '2026-05-22 21:00:01' }, { report: travel }],
  ],
  [
    10,
    'the number on a day of a travel',
    { entities_ids: [0], middleDay: { count: 2 } },
    [{}, { report: travel, ...withOthers({}, { report_id: 'r2' }) }],
    [{}, { report: travel, ...withOthers({}, {}) }],
  ],
  [11, 'a travel', { check_empty: true }, [{}, { report: { travel_id: 3 } }], [{}, { report: {} }]],
  [
    12,
    'a field',
    { field: '$element.custom_fields.project', check_empty: true, operator: 'in', value: ['A'] },
    [{ custom_fields: { project: 'B' } }],
    [{ custom_fields: { project: 'A' } }],
  ],
  [13, 'a distance', { threshold: '150' }, [{ distance: 150 }], [{ distance: 150.5 }]],
  [17, 'a comparison', { operator: '>=', amount_to_compare: 100 }, [{ amount: '99.99' }], [{ amount: '100.00' }]],
  [
    17,
    'a comparison with what is still to be converted',
    { operator: '<', amount_to_compare: 1 },
    [{ amount: 0, rate_amount: '77' }],
    [{ amount: 0 }, { amount: 0.5, rate_amount: '0.55' }],
  ],
  [
    18,
    'another of the day',
    { incompatible_categories_ids: [7] },
    [{}, withOthers({ category_id: 7, date: '2026-05-20 00:00:00' }, { category_id: 7, deleted_at: 'now' })],
    [{}, withOthers({ category_id: 7 })],
  ],
  [19, 'a merchant', { cifs: ['B1'] }, [{ cif: 'b1' }], [{ cif: 'B1' }]],
  [19, 'a merchant of the list', { cifs: ['B1'], operator: 'in' }, [{ cif: 'B1' }], [{ cif: 'b1' }]],
  [
    20,
    'the dates of another report',
    {},
    [may('01', '31'), { reports: [{ _id: 'r2', ...may('10', '15') }] }],
    [may('15', '20'), { reports: [{ _id: 'r2', ...may('10', '15') }] }],
  ],
  [
    21,
    'the sum of a day',
    { limit_field: 'amount', limit_by_day: 0.3 },
    [{ amount: 0.1 }, withOthers({ amount: 0.2 }, { deleted_at: 'now' }, { date: '2026-05-21' })],
    [{ amount: 0.11 }, withOthers({ amount: 0.2 })],
  ],
  [
    22,
    'the sum of a report',
    { limit_amount: 100 },
    [{ amount: 60 }, withOthers({ amount: 40 }, { report_id: 'r2' })],
    [{ amount: 60 }, withOthers({ amount: 40.01 })],
  ],
  [
    23,
    'what was read and changed',
    { controlled_fields: ['date', 'amount'] },
    [{ amount: 12.5 }, { expenses: [], ocr: { date: '2026/05/20', amount: '12.50' } }],
    [{ amount: 12.5 }, { expenses: [], ocr: { date: '2026-05-21 09:00', amount: '12.50' } }],
  ],
  [
    23,
    'the day, if it was read',
    { controlled_fields: ['date'] },
    [{}, { expenses: [], ocr: { date: '2026-05-31', unread_date: true } }],
    [{}, { expenses: [], ocr: { date: '2026-05-31' } }],
  ],
  [
    23,
    'the amount that was read',
    { amount_tolerance: 10 },
    [{ amount: 0.91 }, { expenses: [], ocr: { amount: 1 } }],
    [{ amount: 0.9 }, { expenses: [], ocr: { amount: 1 } }],
  ],
  [
    23,
    'the amount of a refund that was read',
    { amount_tolerance: 10 },
    [{ amount: -25 }, { expenses: [], ocr: { amount: '-25.00' } }],
    [{ amount: -22.5 }, { expenses: [], ocr: { amount: '-25.00' } }],
  ],
  [
    23,
    'the amount in the currency of the receipt',
    { controlled_fields: ['date', 'amount'], amount_tolerance: 10 },
    [
      { amount: 8.6, rate_amount: '10.00' },
      { expenses: [], ocr: { date: '2026-05-20 09:00', amount: 10 } },
    ],
    [
      { amount: 10, rate_amount: '10.72' },
      { expenses: [], ocr: { amount: 10 } },
    ],
  ],
  [
    23,
    'an amount that nobody has read',
    { amount_tolerance: 10 },
    [{ amount: 91 }, { expenses: [], ocr: { categoryId: '4' } }],
    [{ amount: 91 }, { expenses: [], ocr: { amount: 0 } }],
  ],
  [
    24,
    'its report',
    { checkDetachReport: true },
    [{ report_id: 'r2' }, { expenses: [another({}, 'e1')] }],
    [{ report_id: '' }, { expenses: [another({}, 'e1')] }],
  ],
  [
    26,
    'an expense that it needs',
    {
      expenses: [
        {
          origin_type: 'category',
          origin_id: 5,
          needed: [
            {
              need_type: 'category',
              need_ids: [9],
              threshold: 0.1,
              threshold_field_origin: 'amount',
              threshold_field_destination: 'amount',
            },
          ],
        },
      ],
    },
    [{ amount: 30.6 }, withOthers({ category_id: 9, amount: 1.01 }, { category_id: 9, amount: 2.05 })],
    [{ amount: 30.6 }, withOthers({ category_id: 9, amount: 3.05 })],
  ],
]

function check([more, context = {}]: Situation) {
  const element: Checked = { ...receipt, ...more }
  const around: RuleContext = { elementId: 'e1', ...context }
  return {
    warnings: findWarnings(element, moment, around).length,
    alerts: handleAlerts(moment, element, around).alerts?.length ?? 0,
  }
}

/** The same, with the record as it is stored: offline copies have no `id`. */
function withStoredCopy([more, context = {}]: Situation): Situation {
  const { expenses = [], reports }: RuleContext = context
  const isThere = expenses.some(({ _id }) => _id === 'e1')
  const copy = { ...another(more, 'e1'), id: undefined, ocr: (context as RuleContext).ocr }
  return [
    more,
    { ...context, expenses: isThere ? expenses : [copy, ...expenses], reports: reports?.concat(copy as never) },
  ]
}

const none = { warnings: 0, alerts: 0 }

test.each(cases)('rule %i looks at %s', (kind, _what, config, kept, broken) => {
  useRule(kind, config)
  expect(check(kept)).toEqual(none)
  expect(check(withStoredCopy(kept))).toEqual(none)
  expect(check(broken)).toEqual({ warnings: 1, alerts: rules[kind]?.onlyWarns ? 0 : 1 })
  useRule(kind, config, false)
  expect(check(broken)).toEqual(none)
})

test('a rule that lacks what it needs keeps nobody from saving', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  for (const [kind, , config, , broken] of cases) {
    useRule(kind, { entities_ids: null, ...mapValues(config, () => null) })
    expect(() => check(broken)).not.toThrow()
  }
})

test('a moment that cannot tell leaves the alerts as they are', () => {
  const alerts = [{ id: 3, alert_types_company_id: 90, alert_types_id: 6, active: true }] as Alert[]
  const left = (kind: number, config: object) => {
    useRule(kind, config)
    return handleAlerts('onReportUpdate', { ...receipt, alerts }, { report: travel }).alerts
  }
  const unknown = cases.filter(([kind]) => [6, 8, 10, 18, 21, 23, 24, 26].includes(kind))
  for (const [kind, , config] of unknown) expect(left(kind, config)).toEqual(alerts)
  expect(left(2, { threshold: 100 })).toMatchObject([{ id: 3, deleted_at: '2026-05-31 12:00:00' }])
})

const dayType = (count: number, addIfBefore?: string, addIfAfter?: string) => {
  const addOn = (time?: string) => (time ? [{ time, count: 1 }] : undefined)
  return { count, addIfBefore: addOn(addIfBefore), addIfAfter: addOn(addIfAfter) }
}
test.each([
  ['the first day, begun in time', '07:00', '03 21:00', '01 12:00', { firstDay: dayType(1, '08:00') }, 2],
  ['the first day, begun late', '08:30', '03 21:00', '01 12:00', { firstDay: dayType(1, '08:00') }, 1],
  [
    'the first day, begun a little late',
    '08:30',
    '03 21:00',
    '01 12:00',
    { firstDay: dayType(1, '08:00'), timeThresholdInMinutes: 30 },
    2,
  ],
  ['the last day, ended late', '07:00', '03 21:00', '03 12:00', { lastDay: dayType(0, undefined, '20:00') }, 1],
  ['a single day', '08:00', '01 21:00', '01 12:00', { singleDayTrip: dayType(2, '09:00', '20:00') }, 4],
  ['a day between', '07:00', '03 21:00', '02 12:00', { middleDay: dayType(1) }, 1],
  ['a day before', '07:00', '03 21:00', '01 06:59', { firstDay: dayType(5) }, 0],
])('%s of a travel has so many expenses', (_what, start, end, date, config, most) => {
  const at = (time: string) => dayjs(`2024-03-${time}`)
  expect(obtainMaxNumberOfElementsForDate(config, at(`01 ${start}`), at(end), at(date))).toBe(most)
})
