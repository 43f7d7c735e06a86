/*
 * Lists, creates, edits and deletes reports and moves them through their workflow. A request that
 * names a report gets it from `visible`, or from `changeable` if it edits or deletes, so rights
 * are settled before anything is written. `given` turns the form into checked fields, for new and
 * existing reports alike. An action is first signed; only if `sign` reports success does the
 * report change status, gain a history entry and lead to `notifyMove`.
 */
import { pick } from 'lodash-es'
import type { AdvancePayment } from '../../src/core/records/advance_payment.ts'
import type { Report } from '../../src/core/records/report.ts'
import type { ReportAction } from '../../src/core/records/workflow.ts'
import { caller, companyId, delegateOf, mayDo, maySee } from '../access.ts'
import { invalid, message, need, notFound, ok, Refusal, unauthorized } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { wanted } from '../filters.ts'
import { historyEntry, historyRelations } from '../history.ts'
import { listed } from '../lists.ts'
import { notifyMove } from '../notify.ts'
import { checkReferences } from '../references.ts'
import { related } from '../relations.ts'
import { limitsIn } from '../sample/categories.ts'
import { stamp } from '../sample/dates.ts'
import { type Shape, shaped } from '../shape.ts'
import { nextId, touch } from '../state.ts'
import { actionsOf, hasSigned, mayFill, sign } from '../workflow.ts'

const shape: Shape = {
  department_id: 'number',
  cost_center_id: 'number',
  report_type_id: 'number',
  travel_id: 'number',
  advance_payment_id: 'number',
  date_from: 'date',
  date_to: 'date',
  limits: 'json',
  custom_fields: 'json',
}

/** What a report's form may set. */
// biome-ignore format: names fill the lines
const writable = [
  'name', 'comments', 'department_id', 'cost_center_id', 'date_from', 'date_to', 'report_type_id', 'limits', 'travel_id',
  'advance_payment_id', 'custom_fields',
]

export const reports: Requests = {
  'GET /api/reports': (call) => {
    const found = wanted(call, caller(call), call.state.reports, call.state.report_statuses)
    return listed(call, found, (report) => inFields(call, report))
  },

  'GET /api/reports/:id': (call) => ok(shown(call, visible(call))),

  'POST /api/reports': (call) => {
    const user = caller(call)
    const company_id = companyId(call, user)
    const fields = given(call)
    // The right to create is judged on the report as it would be, with the fields sent.
    if (!mayDo(call.state, user, 'reports', 'store', { user_id: user.id, company_id, ...fields })) throw unauthorized()
    const _id = nextId(call.state, 'r', call.state.reports)
    const now = stamp(new Date())
    const report = { _id, id: _id, user_id: user.id, company_id, status_id: 0, workflow_id: 1, history: [], alerts: [] }
    // `fields` comes last, yet can't overwrite owner, company or status: `given` lets through only
    // the keys in `writable`. `unshift` puts the report first, which is why the answer below reads
    // `reports[0]`.
    call.state.reports.unshift({ ...report, created_at: now, updated_at: now, ...fields } as unknown as Report)
    touch(call.state, user.id)
    return ok(stored(call, call.state.reports[0]!))
  },

  'PUT /api/reports/:id': (call) => {
    const report = changeable(call)
    // `given` runs before `Object.assign` writes, so a form that it refuses leaves the report
    // untouched.
    Object.assign(report, given(call, report), { updated_at: stamp(new Date()) })
    touch(call.state, report.user_id)
    return ok(stored(call, report))
  },

  /** The expenses stay, without a report. */
  'DELETE /api/reports/:id': (call) => {
    const report = changeable(call)
    // A report that belongs to a trip can't be deleted, not even by its owner.
    if (report.travel_id) throw unauthorized()
    call.state.reports = call.state.reports.filter((one) => one !== report)
    for (const expense of expensesOf(call, report)) expense.report_id = null
    touch(call.state, report.user_id)
    return ok()
  },

  'GET /api/reports/:id/actions': (call) => ok(actionsFor(call, visible(call))),

  'POST /api/reports/:id/actions/:action': (call) => {
    const user = caller(call)
    const report = visible(call)
    // Looks only among the actions that the workflow gives this user for this report, so an
    // unknown id and one not offered are refused alike.
    const action = actionsOf(call.state, user, report).find((one) => one.id === Number(call.params.action))
    if (!action || hasSigned(call.state, user, report, action)) throw unauthorized()
    // Must come before `sign`: a request stopped by warnings then leaves no signature behind.
    if (call.headers['x-prevalidate-alerts'] === 'true') checkPolicy(call, report)
    // Without success the report goes back with its status unchanged, and nothing is added to its
    // history.
    if (!sign(call.state, user, report, action)) return ok(stored(call, report))
    const { comment } = call.fields
    // Made while the report still has its old status; the new one is set afterwards.
    const entry = historyEntry(call.state, report, action, call.state.report_statuses, user, {
      comment,
      delegatee: delegateOf(call),
    })
    report.history = [...(report.history ?? []), entry]
    Object.assign(report, { status_id: action.status_id, updated_at: stamp(new Date()) })
    const status = call.state.report_statuses.find((one) => one.id === action.status_id)
    // `??=` sets the limits just once: a later move into such a status keeps those taken the first
    // time.
    if (status?.type_id === 3) report.tariff ??= limitsIn(call.state.categories)
    notifyMove(call.state, report, status, user)
    return ok(stored(call, report))
  },
}

/** What the caller may do with a report or an advance payment, as the phone offers it. */
export function actionsFor(call: Call, record: Report | AdvancePayment): ReportAction[] {
  const user = caller(call)
  return actionsOf(call.state, user, record).map((step) => {
    // `taken` marks a step that this user has signed already; the action route would refuse it.
    const { id, status_id, action } = step
    return { id, status_id, action, taken: hasSigned(call.state, user, record, step) }
  })
}

/** A team's list names the fields that it wants of related records; of the expenses it gets no others. */
function inFields(call: Call, report: Report) {
  // For `name,user.name,expenses.amount` only the dotted two remain. They bring in the relations
  // `user` and `expenses`, and each expense is then cut down to `_id` and `amount`.
  const fields: string[] = call.query.fields?.split(',').filter((field: string) => field.includes('.')) ?? []
  if (fields.length === 0) return shown(call, report)
  const relations = fields.map((field) => field.slice(0, field.lastIndexOf('.')))
  const found = related('report', report, [call.query.with, ...relations].filter(Boolean).join(), { state: call.state })
  const ofExpenses = fields.flatMap((field) => (field.startsWith('expenses.') ? field.slice('expenses.'.length) : []))
  return { ...found, expenses: found.expenses?.map((one: object) => pick(one, ['_id', ...ofExpenses])) }
}

const shown = (call: Call, report: Report) => related('report', report, call.query.with, { state: call.state })

/** What was changed goes back whole: the phone puts it in the place of its own. */
const stored = (call: Call, report: Report) =>
  related('report', report, `travel.lines,alerts,${historyRelations},${call.query.with ?? ''}`, { state: call.state })

export const expensesOf = ({ state }: Call, report: Report) =>
  state.expenses.filter((one) => one.report_id === report._id)

/**
 * An unknown id is not found, while a report that exists but isn't for the caller is refused as
 * unauthorized.
 */
export function visible(call: Call): Report {
  const report = call.state.reports.find((one) => one._id === call.params.id)
  if (!report) throw notFound()
  if (!maySee(caller(call), report)) throw unauthorized()
  return report
}

function changeable(call: Call): Report {
  const user = caller(call)
  const report = visible(call)
  // Seeing a report isn't enough to change it: the caller must own it, and the workflow must still
  // let it be filled in.
  if (report.user_id !== user.id || !mayFill(call.state, user, report)) throw unauthorized()
  return report
}

function given(call: Call, before?: Report) {
  const sent = shaped(call.fields, shape)
  // Keys that weren't sent are left out, not set to undefined, so an update keeps their old
  // values.
  const fields = Object.fromEntries(writable.filter((key) => key in sent).map((key) => [key, sent[key]]))
  checkReferences(call.state, caller(call), fields, { ...before })
  checkAdvance(call, fields.advance_payment_id, before)
  // The rules look at the report as it will be: a form with only `date_to` is still compared with
  // the `date_from` already there.
  const { name, date_from, date_to } = { ...before, ...fields }
  // Leaving out `before` lets a report keep its own name. Names need to differ only among reports
  // of the same user.
  const others = call.state.reports.filter((one) => one !== before && one.user_id === caller(call).id)
  need({ name }, ['name'])
  if (others.some((one) => one.name === name)) throw invalid({ name: [message.taken] })
  if (date_from && date_to && date_from > date_to) throw invalid({ date_from: [message.wrong] })
  return fields
}

/** Unless the company allows several, an advance payment has one report. */
function checkAdvance({ state }: Call, id: unknown, before?: Report): void {
  // Without an id nothing counts as taken, so any number of reports may have no advance payment.
  const isTaken = state.reports.some((one) => id && one !== before && one.advance_payment_id === id)
  // If the setting can't be found, `multiple` is undefined and the limit of one report holds.
  const { multiple } = state.entities.find((entity) => entity.id === 5)?.fields.report_ids ?? {}
  if (isTaken && !multiple) throw invalid({ advance_payment_id: [message.taken] })
}

/** The company's rules for a report that changes its status; the client may skip those that don't block. */
function checkPolicy(call: Call, report: Report): void {
  const expenses = expensesOf(call, report)
  // Alerts that are inactive or deleted don't count.
  const alerts = expenses.flatMap((one) => one.alerts ?? []).filter((alert) => alert.active && !alert.deleted_at)
  const warnings = [
    {
      id: 1,
      blocking: true,
      met: expenses.length === 0,
      message: { es: 'El informe no tiene gastos.', en: 'The report has no expenses.' },
    },
    {
      id: 2,
      blocking: false,
      met: alerts.length > 0,
      message: { es: 'El informe tiene %count% avisos.', en: 'The report has %count% alerts.' },
      extra_data: { count: alerts.length },
    },
  ].filter((warning) => warning.met && !call.fields.skipWarnings?.includes(warning.id))
  // `met` is only for the choice above and is taken out of the answer. `%count%` stays in the
  // message, with its number in `extra_data`.
  if (warnings.length > 0) throw new Refusal(409, { warnings: warnings.map(({ met, ...warning }) => warning) })
}
