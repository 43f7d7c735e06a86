import { beforeEach, expect, test } from 'vitest'
import { startSession } from '../../test/session'
import { file_manager } from '../core/files/file_manager'
import { modules } from '../core/registry'
import { saveJSONInLocalStorage } from '../core/storage'
import { load as loadDetail } from './advance_payment_detail_screen'
import { load as loadList } from './advance_payments_screen'
import '../session'
import '../reports'
import '../reports/shared'
import '../expenses/shared'
import '.'

const [MULTI_CURRENCY, REPORTS_OF_ADVANCES] = [4, 57]

function startAs(features: number[], app: object = {}): void {
  const license = { features: features.map((id) => ({ id })) }
  const company = { id: 11, currency: 'EUR', license, settings: { settings: { app } } }
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [company] }, 'current_user')
  saveJSONInLocalStorage([company], 'allCompanies')
}

beforeEach(async () => {
  startSession()
  startAs([])
  await file_manager.initialize()
  modules.workflows.storeAdvancePaymentStatuses([
    { id: 0, name: 'Open', type_id: 0 },
    { id: 5, name: 'Open again', type_id: 0 },
    { id: 1, name: 'Asked for', type_id: 1 },
    { id: 2, name: 'Refused', type_id: 2 },
  ])
  await file_manager.writeJSONInFile('advance_payments', [
    { _id: 'new', status_id: 0, created_at: '2026-04-09', date_from: '2026-06-01 00:00:00' },
    { _id: 'again', status_id: 5, created_at: '2026-04-08', date_from: '2025-06-01 00:00:00' },
    { _id: 'asked', status_id: 1, created_at: '2026-04-07', date_from: '2026-06-20 00:00:00' },
    { _id: 'refused', status_id: 2, created_at: '2026-04-06', date_from: null },
    { _id: 'strange', status_id: 9, created_at: '2026-04-05' },
  ])
})

const listed = async () =>
  (await loadList()).months.map(({ month, rows }) => [
    month,
    ...rows.map(({ advance, canDelete }) => advance._id + (canDelete ? ' can go' : '')),
  ])

test('advances are listed by the month in which they begin, and only open ones can be deleted there', async () => {
  expect(await listed()).toEqual([
    ['2026-06', 'new', 'asked'],
    ['2025-06', 'again can go'],
    ['2026-04', 'refused', 'strange can go'],
  ])
})

test('a company can name the statuses whose advances are listed', async () => {
  startAs([], { advance_payments_filters: { selectedStatuses: [2] } })
  expect(await listed()).toEqual([['2026-04', 'refused']])
})

const pounds = {
  _id: 'l1',
  advance_payment_id: 'new',
  amount: 117.2,
  currency: 'GBP',
  rate: '0.85',
  rate_amount: '100',
}
const euros = { _id: 'l2', advance_payment_id: 'new', amount: 0.1, currency: 'EUR' }

test.each([
  ['in both currencies', [MULTI_CURRENCY], { currency: 'EUR', foreign: { amount: '100', currency: 'GBP' } }, undefined],
  ['in one, on a plan with one', [REPORTS_OF_ADVANCES], { currency: 'EUR', foreign: undefined }, -0.1],
])('an advance shows a converted line %s', async (_, features, line, availableBalance) => {
  startAs(features)
  await file_manager.writeJSONInFile('advance_payment_lines', [pounds, euros])
  await file_manager.writeJSONInFile('advance_payments', [{ _id: 'new', id: 3, status_id: 0, company_id: 11 }])
  await file_manager.writeJSONInFile('reports', [{ _id: 'r', advance_payment_id: 3 }])
  await file_manager.writeJSONInFile('tickets', [{ _id: 'e', report_id: 'r', amount: 117.4 }])
  const shown = await loadDetail('new')
  expect(shown.lines[0]).toMatchObject({ amount: 117.2, ...line })
  expect(shown).toMatchObject({ totalAmount: 117.3, isOverspent: availableBalance !== undefined })
  expect(shown.availableBalance).toBe(availableBalance)
})

test.each([
  ['new', true],
  ['again', true],
  ['asked', false],
  ['strange', true],
])('a line of the advance "%s" can be deleted: %s', async (advance_payment_id, canDelete) => {
  await file_manager.writeJSONInFile('advance_payment_lines', [{ ...euros, advance_payment_id }])
  expect((await loadDetail(advance_payment_id)).lines).toMatchObject([{ canDelete }])
})

test('an advance that the phone no longer has shows nothing', async () => {
  const { lines, actions, totalAmount } = await loadDetail('gone')
  expect([lines, actions, totalAmount]).toEqual([[], [], 0])
})
