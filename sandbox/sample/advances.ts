/*
 * Turns one table of advances into two kinds of records: the payments with their history, and the
 * lines with their sums. Both exports read the same table, and ids such as "a1" tie a line to its
 * payment. The users passed in must include the owners in the table, and advancePayments also
 * needs user 102, who takes the steps after sending. Dates count from today, so the records move
 * with the clock.
 */
import type { AdvancePayment, AdvancePaymentLine } from '../../src/core/records/advance_payment.ts'
import { historyEntry } from '../history.ts'
import type { Person, State } from '../state.ts'
import { placeIn } from './companies.ts'
import { at, daysAgo, stamp } from './dates.ts'
import { advancePaymentStatuses } from './workflows.ts'

/**
 * `pounds` makes it a line in GBP, and its quotient with the amount is the rate.
 */
type Sum = [name: string, amount: number, by: 'cash' | 'transfer', pounds?: number]

const methods = { cash: ['efectivo', 1], transfer: ['transferencia', 5] } as const

/** `way`: the statuses that it has gone through; `ago`: when its travel began. */
interface Advance {
  id: number
  user_id: number
  name: string
  comments?: string
  way: number[]
  /**
   * Negative for a travel still ahead: -6 begins in six days.
   */
  ago: number
  sums: Sum[]
}

const advances: Advance[] = [
  {
    id: 1,
    user_id: 101,
    name: 'Bristol: dietas y taxis',
    comments: 'Para dos noches en el muelle',
    way: [1, 3],
    ago: 5,
    sums: [
      ['Efectivo en libras', 175.44, 'cash', 150],
      ['Transferencia', 900, 'transfer'],
    ],
  },
  { id: 2, user_id: 101, name: 'Bilbao: visita de obra', way: [], ago: -6, sums: [['Efectivo', 120, 'cash']] },
  { id: 3, user_id: 101, name: 'Feria del agua', way: [1, 2], ago: 81, sums: [['Transferencia', 850, 'transfer']] },
  { id: 4, user_id: 104, name: 'Curso de mareas', way: [1], ago: -3, sums: [['Transferencia', 260, 'transfer']] },
  { id: 5, user_id: 121, name: 'Obra de Gandía', way: [1], ago: -4, sums: [['Efectivo', 90, 'cash']] },
  {
    id: 6,
    user_id: 122,
    name: 'Congreso de geotecnia',
    comments: 'Inscripción y hotel',
    way: [1],
    ago: -12,
    sums: [
      ['Inscripción', 340, 'transfer'],
      ['Hotel', 280, 'transfer'],
    ],
  },
  { id: 7, user_id: 124, name: 'Visita a Albacete', way: [1, 3], ago: 9, sums: [['Efectivo', 60, 'cash']] },
  { id: 8, user_id: 125, name: 'Herramientas', way: [1, 2], ago: 20, sums: [['Efectivo', 400, 'cash']] },
]

type Base = Pick<State, 'users' | 'roles'>

export const advancePayments = (base: Base): AdvancePayment[] =>
  advances.map((details) => {
    const owner = base.users.find((one) => one.id === details.user_id)!
    // It starts in status 0 and the loop below replays its way. A travel lasts two days: with
    // `ago` 5 it ends a second before midnight three days ago.
    const advance: AdvancePayment = {
      _id: `a${details.id}`,
      id: details.id,
      name: details.name,
      user_id: owner.id,
      company_id: 11,
      ...placeIn(owner, 11),
      status_id: 0,
      workflow_id: 2,
      date_from: stamp(daysAgo(details.ago)),
      date_to: stamp(new Date(daysAgo(details.ago - 2).getTime() - 1000)),
      comments: details.comments ?? null,
      custom_fields: { reason: details.comments ?? 'Gastos del viaje' },
      history: [],
      created_at: stamp(at(daysAgo(Math.max(details.ago, 0) + 4), 9)),
    }
    details.way.forEach((status_id, index) => {
      const by = status_id === 1 ? owner : base.users.find((one) => one.id === 102)!
      // Steps follow creation a day apart: with `ago` 5 it is created nine days ago, sent eight
      // and decided seven days ago. A travel ahead counts as 0, which keeps up to three steps in
      // the past.
      const when = { comment: comments[status_id], at: at(daysAgo(Math.max(details.ago, 0) + 3 - index), 10) }
      // The advance still has the status that it leaves; the new one is passed beside it and set
      // afterwards.
      advance.history?.push(historyEntry(base, advance, { status_id }, advancePaymentStatuses(), by, when))
      advance.status_id = status_id
    })
    return advance
  })

const comments: Record<number, string | null> = { 1: null, 2: 'Paga la empresa directamente.', 3: 'Buen viaje.' }

export function advancePaymentLines(users: Person[]): AdvancePaymentLine[] {
  // One entry for each sum. Line ids run on across advances, l1 and l2 for a1, l3 for a2, so a sum
  // added in between shifts the later ones.
  const lines = advances.flatMap(({ sums, ...advance }) => sums.map((sum) => ({ ...advance, sum })))
  return lines.map(({ id, user_id, ago, sum: [name, amount, by, pounds] }, index) => {
    const date = stamp(daysAgo(ago))
    const [payment_method, payment_method_id] = methods[by]
    // 150 pounds for 175.44 give a rate of about 0.855. Without pounds this is undefined, and the
    // line is in EUR with no rate fields.
    const rate = pounds && { rate_amount: String(pounds), rate: String(pounds / amount), rate_datetime: date }
    return {
      _id: `l${index + 1}`,
      id: index + 1,
      advance_payment_id: `a${id}`,
      name,
      amount,
      currency: pounds ? 'GBP' : 'EUR',
      ...(rate ? { ...rate, rate_source: 'sandbox' } : {}),
      payment_method,
      payment_method_id,
      comments: null,
      custom_fields: {},
      user_id,
      company_id: 11,
      department_id: placeIn(users.find((one) => one.id === user_id)!, 11).department_id,
      date,
      created_at: date,
    }
  })
}
