import { beforeEach, expect, test } from 'vitest'
import { startSession } from '../../test/session'
import { file_manager } from '../core/files/file_manager'
import type { AdvancePayment, AdvancePaymentLine } from '../core/records/advance_payment'
import type { Report } from '../core/records/report'
import { saveJSONInLocalStorage } from '../core/storage'
import {
  getAdvancePaymentBalance,
  getAdvancePaymentById,
  getAdvancePaymentsFromFile,
  saveOrUpdateAdvancePaymentInFile,
  updateAdvancePaymentReportsInFile,
} from './advance_repository'
import '../session'
import '../expenses/shared'

const report = (_id: string, advance_payment_id: number | null) =>
  ({ _id, id: `id-${_id}`, advance_payment_id }) as Report

beforeEach(async () => {
  startSession()
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [{ id: 11 }] }, 'current_user')
  saveJSONInLocalStorage([{ id: 5, name: 'card', is_payable: false }], 'payment_methods')
  await file_manager.initialize()
  const advances = [
    { _id: 'a1', id: 1, reports: [report('r1', 1)] },
    { _id: 'a2', id: 2 },
  ]
  await file_manager.writeJSONInFile('advance_payments', advances, 'created_at')
})

const links = async () =>
  (await getAdvancePaymentsFromFile()).map(({ _id, reports = [] }) => [_id, reports.map((one) => one._id)])

test.each<[string, Report, unknown]>([
  [
    'moves to another advance',
    report('r1', 2),
    [
      ['a1', []],
      ['a2', ['r1']],
    ],
  ],
  [
    'leaves its advance',
    report('r1', null),
    [
      ['a1', []],
      ['a2', []],
    ],
  ],
  [
    'stays where it is, once',
    report('r1', 1),
    [
      ['a1', ['r1']],
      ['a2', []],
    ],
  ],
  [
    'joins an advance without reports',
    report('r2', 2),
    [
      ['a1', ['r1']],
      ['a2', ['r2']],
    ],
  ],
  [
    'joins one that the phone does not know',
    report('r1', 9),
    [
      ['a1', []],
      ['a2', []],
    ],
  ],
])('a saved report %s', async (_, saved, expected) => {
  await updateAdvancePaymentReportsInFile(saved)
  expect(await links()).toEqual(expected)
})

test('an answer that leaves out the reports of an advance takes none away', async () => {
  await saveOrUpdateAdvancePaymentInFile({ _id: 'a1', id: 1, status_id: 3 } as AdvancePayment)
  expect(await getAdvancePaymentById('a1')).toMatchObject({ status_id: 3, reports: [{ _id: 'r1' }] })
})

test('the balance counts what the employee has paid in the reports of the advance, to the cent', async () => {
  await file_manager.writeJSONInFile('tickets', [
    { _id: 'e1', report_id: 'r1', amount: 0.1 },
    { _id: 'e2', report_id: 'r1', amount: 0.2 },
    { _id: 'e3', report_id: 'r1', amount: 40, payment_method_id: 5 },
    { _id: 'e4', report_id: 'r1', amount: 1, payment_method_id: 5, payable: true },
    { _id: 'e5', report_id: 'r2', amount: 70 },
  ])
  const lines = [{ amount: 1 }, { amount: 0.3 }, {}] as AdvancePaymentLine[]
  expect(await getAdvancePaymentBalance(lines, 1, [report('r1', 1), report('r2', 2)])).toBe(0)
  expect(await getAdvancePaymentBalance(lines, 1, [])).toBe(1.3)
})
