import type { AdvancePayment, AdvancePaymentLine } from '../../src/core/records/advance_payment.ts'
import { daysAgo, stamp } from './dates.ts'

type Sum = [name: string, amount: number, payment_method: string, payment_method_id: number]

const advances: [id: number, user_id: number, name: string, status_id: number, ago: number, sums: Sum[]][] = [
  [
    1,
    101,
    'Bristol: dietas y taxis',
    3,
    5,
    [
      ['Efectivo en libras', 175.44, 'efectivo', 1],
      ['Transferencia', 300, 'transferencia', 5],
    ],
  ],
  [2, 101, 'Bilbao: visita de obra', 0, 2, [['Efectivo', 120, 'efectivo', 1]]],
  [3, 101, 'Feria del agua', 2, 81, [['Transferencia', 850, 'transferencia', 5]]],
  [4, 104, 'Curso de mareas', 1, 5, [['Transferencia', 260, 'transferencia', 5]]],
  [5, 121, 'Obra de Gandía', 1, 3, [['Efectivo', 90, 'efectivo', 1]]],
]

const where = { company_id: 11, department_id: 21 }

export const advancePayments = (): AdvancePayment[] =>
  advances.map(([id, user_id, name, status_id, ago]) => ({
    _id: `a${id}`,
    id,
    name,
    user_id,
    status_id,
    workflow_id: 2,
    cost_center_id: 301,
    ...where,
    date_from: stamp(daysAgo(ago)),
    date_to: stamp(new Date(daysAgo(ago - 2).getTime() - 1000)),
    comments: null,
    custom_fields: {},
    history: [],
    created_at: stamp(daysAgo(ago + 1)),
  }))

export function advancePaymentLines(): AdvancePaymentLine[] {
  const lines = advances.flatMap(([id, user_id, , , ago, sums]) => sums.map((sum) => ({ id, user_id, ago, sum })))
  return lines.map(({ id, user_id, ago, sum: [name, amount, payment_method, payment_method_id] }, index) => ({
    _id: `l${index + 1}`,
    id: index + 1,
    advance_payment_id: `a${id}`,
    name,
    amount,
    currency: 'EUR',
    payment_method,
    payment_method_id,
    comments: null,
    custom_fields: {},
    user_id,
    ...where,
    date: stamp(daysAgo(ago)),
    created_at: stamp(daysAgo(ago + 1)),
  }))
}
