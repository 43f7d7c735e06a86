import { omit, pick } from 'lodash-es'
import type { AdvancePayment, AdvancePaymentLine } from '../../src/core/records/advance_payment.ts'
import type { Expense } from '../../src/core/records/expense.ts'
import type { Report } from '../../src/core/records/report.ts'
import { caller, companyId, delegateOf, mayDo, maySee } from '../access.ts'
import { invalid, message, need, notFound, ok, unauthorized } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { wanted } from '../filters.ts'
import { historyEntry, historyRelations } from '../history.ts'
import { listed } from '../lists.ts'
import { notifyMove } from '../notify.ts'
import { checkReferences } from '../references.ts'
import { related } from '../relations.ts'
import { stamp } from '../sample/dates.ts'
import { type Shape, shaped } from '../shape.ts'
import { nextId, touch } from '../state.ts'
import { actionsOf } from '../workflow.ts'
import { actionsFor } from './reports.ts'

const shape: Shape = {
  department_id: 'number',
  cost_center_id: 'number',
  date_from: 'date',
  date_to: 'date',
  date: 'date',
  amount: 'number',
  rate: 'decimal',
  rate_amount: 'decimal',
  payment_method_id: 'number',
  custom_fields: 'json',
}
const writable = ['name', 'comments', 'department_id', 'cost_center_id', 'date_from', 'date_to', 'custom_fields']
// biome-ignore format: names fill the lines
const writableOfLine = [
  'advance_payment_id', 'name', 'date', 'amount', 'currency', 'rate_amount', 'rate', 'rate_datetime', 'rate_source',
  'payment_method', 'payment_method_id', 'comments', 'custom_fields', 'department_id',
]

export const advancePayments: Requests = {
  'GET /api/advance-payments': (call) => {
    const found = wanted(call, caller(call), call.state.advance_payments, call.state.advance_payment_statuses)
    // Whose it is, a team's list hears without asking.
    return listed(call, found, (advance) => related('advancePayment', advance, `user,${call.query.with}`, call))
  },
  'GET /api/advance-payments/:id': (call) => ok(shown(call, visible(call, call.params.id))),

  'POST /api/advance-payments': (call) => {
    const user = caller(call)
    const company_id = companyId(call, user)
    const fields = picked(call, writable)
    checkName(fields.name, mine(call, call.state.advance_payments))
    checkPeriod(fields)
    const owned = { user_id: user.id, company_id, ...fields }
    if (!mayDo(call.state, user, 'advance-payments', 'store', owned)) throw unauthorized()
    const reports = reportsNamed(call)
    const _id = nextId(call.state, 'a', call.state.advance_payments)
    const id = Number(_id.slice(1))
    const advance = { _id, id, user_id: user.id, company_id, status_id: 0, workflow_id: 2, history: [], ...fields }
    call.state.advance_payments.unshift({ ...advance, created_at: stamp(new Date()) } as unknown as AdvancePayment)
    link(call, call.state.advance_payments[0]!, reports)
    return stored(call, call.state.advance_payments[0]!)
  },
  'PUT /api/advance-payments/:id': (call) => {
    const advance = open(call, call.params.id)
    const fields = picked(call, writable)
    checkName(fields.name, mine(call, call.state.advance_payments), advance)
    checkPeriod({ ...advance, ...fields })
    link(call, advance, reportsNamed(call))
    return stored(call, Object.assign(advance, fields))
  },
  'DELETE /api/advance-payments/:id': (call) => {
    const advance = open(call, call.params.id)
    const { state } = call
    state.advance_payments = state.advance_payments.filter((one) => one !== advance)
    state.advance_payment_lines = state.advance_payment_lines.filter((one) => one.advance_payment_id !== advance._id)
    for (const report of state.reports) if (report.advance_payment_id === advance.id) report.advance_payment_id = null
    touch(state, advance.user_id)
    return ok()
  },

  'GET /api/advance-payments/:id/actions': (call) => ok(actionsFor(call, visible(call, call.params.id))),
  'POST /api/advance-payments/:id/actions/:action': (call) => {
    const user = caller(call)
    const advance = visible(call, call.params.id)
    const action = actionsOf(call.state, user, advance).find((one) => one.id === Number(call.params.action))
    if (!action) throw unauthorized()
    const { comment } = call.fields
    const entry = historyEntry(call.state, advance, action, call.state.advance_payment_statuses, user, {
      comment,
      delegatee: delegateOf(call),
    })
    advance.history = [...(advance.history ?? []), entry]
    advance.status_id = action.status_id
    const status = call.state.advance_payment_statuses.find((one) => one.id === action.status_id)
    notifyMove(call.state, advance, status, user)
    return stored(call, advance)
  },

  'GET /api/advance-payment-lines': (call) => listed(call, mine(call, call.state.advance_payment_lines)),
  'GET /api/advance-payment-lines/:id': (call) => {
    const line = lineNamed(call)
    visible(call, line.advance_payment_id)
    return ok(line)
  },
  'POST /api/advance-payment-lines': (call) => {
    const fields = picked(call, writableOfLine)
    const { user_id, company_id, _id: advance_payment_id } = open(call, fields.advance_payment_id)
    need(fields, ['name', 'date', 'amount'])
    checkName(fields.name, linesOf(call, advance_payment_id))
    const _id = nextId(call.state, 'l', call.state.advance_payment_lines)
    const line = { _id, id: Number(_id.slice(1)), user_id, company_id, created_at: stamp(new Date()), ...fields }
    call.state.advance_payment_lines.unshift(line as unknown as AdvancePaymentLine)
    return ok(line)
  },
  'PUT /api/advance-payment-lines/:id': (call) => {
    const line = lineNamed(call)
    open(call, line.advance_payment_id)
    const fields = picked(call, writableOfLine)
    need({ ...line, ...fields }, ['name', 'date', 'amount'])
    checkName(fields.name, linesOf(call, line.advance_payment_id), line)
    return ok(Object.assign(line, fields))
  },
  'DELETE /api/advance-payment-lines/:id': (call) => {
    const line = lineNamed(call)
    open(call, line.advance_payment_id)
    call.state.advance_payment_lines = call.state.advance_payment_lines.filter((one) => one !== line)
    return ok()
  },

  /** What the user still holds: the approved advances less what the linked reports have cost the user. */
  'GET /api/balances': (call) => {
    const approved = call.state.advance_payment_statuses.filter((one) => one.type_id === 3).map((one) => one.id)
    const advances = mine(call, call.state.advance_payments).filter((one) => approved.includes(one.status_id))
    const handedOut = advances.flatMap((one) => linesOf(call, one._id)).reduce((sum, line) => sum + line.amount, 0)
    const reports = call.state.reports.filter((one) =>
      advances.some((advance) => advance.id === one.advance_payment_id),
    )
    const isPaidBack = ({ payable, payment_method_id }: Expense) =>
      payable ?? call.state.payment_methods.find(({ id }) => id === payment_method_id)?.is_payable ?? true
    const spent = call.state.expenses
      .filter((one) => reports.some((report) => report._id === one.report_id) && isPaidBack(one))
      .reduce((sum, one) => sum + one.amount, 0)
    return ok([{ user_id: caller(call).id, balance: Math.round((handedOut - spent) * 100) / 100 }])
  },
}

const shown = (call: Call, advance: AdvancePayment) =>
  related('advancePayment', advance, call.query.with, { state: call.state })

function mine<T extends { user_id: number }>(call: Call, rows: T[]): T[] {
  const owner = caller(call).id
  return rows.filter((row) => row.user_id === owner)
}

const linesOf = ({ state }: Call, advance: string) =>
  state.advance_payment_lines.filter((one) => one.advance_payment_id === advance)

function visible(call: Call, id: string | undefined): AdvancePayment {
  const advance = call.state.advance_payments.find((one) => one._id === id)
  if (!advance) throw notFound()
  if (!maySee(caller(call), advance)) throw unauthorized()
  return advance
}

/** Only the owner changes an advance, and only while it is open. */
function open(call: Call, id: string | undefined): AdvancePayment {
  const advance = visible(call, id)
  const status = call.state.advance_payment_statuses.find((one) => one.id === advance.status_id)
  if (advance.user_id !== caller(call).id || status?.type_id !== 0) throw unauthorized()
  return advance
}

function lineNamed(call: Call): AdvancePaymentLine {
  const line = call.state.advance_payment_lines.find((one) => one._id === call.params.id)
  if (!line) throw notFound()
  return line
}

/** It goes back whole: the phone puts it in the place of its own. */
function stored(call: Call, advance: AdvancePayment) {
  touch(call.state, advance.user_id)
  return ok(related('advancePayment', advance, `reports,${historyRelations}`, { state: call.state }))
}

function picked(call: Call, keys: string[]) {
  const fields = pick(shaped(call.fields, shape), keys)
  // A line names its advance by the other id.
  checkReferences(call.state, caller(call), omit(fields, 'advance_payment_id'))
  return fields
}

/** The reports that the form names; without the field they stay as they are. */
function reportsNamed(call: Call): Report[] | undefined {
  const ids: unknown[] | undefined = call.fields.report_ids
  const found = ids && mine(call, call.state.reports).filter((report) => ids.includes(report.id))
  if (found?.length !== ids?.length) throw invalid({ report_ids: [message.wrong] })
  return found
}

function link(call: Call, advance: AdvancePayment, reports: Report[] | undefined): void {
  if (!reports) return
  for (const report of mine(call, call.state.reports)) {
    if (reports.includes(report)) report.advance_payment_id = advance.id
    else if (report.advance_payment_id === advance.id) report.advance_payment_id = null
  }
}

function checkPeriod({ date_from, date_to }: Partial<AdvancePayment>): void {
  if (date_from && date_to && date_from > date_to) throw invalid({ date_from: [message.wrong] })
}

function checkName(name: string | null | undefined, others: { name: string }[], before?: { name: string }): void {
  if (name === null || (name === undefined && !before)) throw invalid({ name: [message.required] })
  if (others.some((one) => one !== before && one.name === name)) {
    throw invalid({ message: { name: 'duplicate_key' } as never })
  }
}
