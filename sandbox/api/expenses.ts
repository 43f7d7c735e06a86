/*
 * Lists, stores, changes and deletes expenses. On a create or update, `given` shapes the sent
 * fields and drops those that a client can't set, the checks of owner, permission and report run
 * before the state changes, and `stored` finishes with pictures, alerts and the answer.
 * `changeable` and `deletable` return the very object that the state holds, not a copy, so
 * whatever a handler assigns to it takes effect at once.
 */
import { mapValues, omit, pick, unionBy } from 'lodash-es'
import type { Alert } from '../../src/core/records/alert.ts'
import type { Expense } from '../../src/core/records/expense.ts'
import { caller, companyId, mayDo, maySee } from '../access.ts'
import { invalid, need, notFound, ok, unauthorized } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { listed } from '../lists.ts'
import { checkReferences } from '../references.ts'
import { related } from '../relations.ts'
import { stamp } from '../sample/dates.ts'
import { asBefore, type Shape, shaped } from '../shape.ts'
import { nextId, type Person, touch } from '../state.ts'
import { mayFill } from '../workflow.ts'
import { keepPictures, picturesNamed } from './pictures.ts'
import { takeApart } from './reconciliation.ts'

const shape: Shape = {
  type_id: 'number',
  status_id: 'number',
  category_id: 'number',
  department_id: 'number',
  cost_center_id: 'number',
  payment_method_id: 'number',
  card_id: 'number',
  zel_card_id: 'number',
  tax_model_id: 'number',
  vehicle_type_id: 'number',
  amount: 'number',
  rate: 'decimal',
  rate_amount: 'decimal',
  date: 'date',
  distance: 'number',
  unit_price: 'number',
  is_round_trip: 'flag',
  taxes: 'json',
  custom_fields: 'json',
  ocr: 'json',
  attachments: 'json',
  images: 'json',
}

/** No expense is without them. A company card's has no type until somebody adds its picture. */
const required = ['type_id', 'amount', 'date']

const alertShape: Shape = {
  id: 'number',
  alert_types_id: 'number',
  alert_types_company_id: 'number',
  company_id: 'number',
  level_id: 'number',
  active: 'flag',
}

/** What only the service sets; a client may send them back as it got them. */
// biome-ignore format: names fill the lines
const kept = [
  '_id', 'id', '_method', 'user_id', 'company_id', 'card', 'report', 'alerts', 'images', 'num_images', 'movement_ids',
  'remote_path', 'remote_uri', 'conciliation_status', 'payable', 'locked_for_edit', 'locked_for_delete', 'created_at',
  'deleted_at', 'unsync', 'assign_report_failure',
]

export const expenses: Requests = {
  'GET /api/expenses': (call) => {
    const user = caller(call)
    const company = companyId(call, user)
    // With `user` the caller can ask for another person's expenses. Those that `maySee` rejects
    // are left out of the list, whereas the request for a single one is refused.
    const owner = Number(call.query.user ?? user.id)
    const found = call.state.expenses.filter(
      (one) => one.user_id === owner && one.company_id === company && maySee(user, one),
    )
    return listed(call, found, (expense) => shown(call, expense))
  },

  'GET /api/expenses/:id': (call) => {
    const expense = named(call)
    if (!maySee(caller(call), expense)) throw unauthorized()
    return ok(shown(call, expense))
  },

  'POST /api/expenses': (call) => {
    const user = caller(call)
    const company_id = companyId(call, user)
    checkOwner(call, user, company_id)
    const fields = given(call)
    const _id = nextId(call.state, 'e', call.state.expenses)
    // The defaults stand before the sent fields, so a client can choose status_id, category_id or
    // source. It can't choose the ids, the owner or the locks, since `given` has dropped them.
    const expense = {
      _id,
      id: _id,
      user_id: user.id,
      company_id,
      status_id: 0,
      category_id: -1,
      source: 'SOURCE_APP',
      conciliation_status: 0,
      locked_for_edit: false,
      locked_for_delete: false,
      alerts: [],
      created_at: stamp(new Date()),
      ...fields,
    } as unknown as Expense
    // The permission is asked for the finished record but before it joins the list, so a refusal
    // leaves no expense behind.
    if (!mayDo(call.state, user, 'expenses', 'store', expense)) throw unauthorized()
    checkReport(call, user, expense.report_id)
    call.state.expenses.unshift(expense)
    return stored(call, expense)
  },

  'PUT /api/expenses/:id': (call) => {
    const expense = changeable(call)
    const fields = given(call, expense)
    // This checks the report that the expense moves to; `changeable` has already checked the one
    // that it is in. A move needs both to pass.
    checkReport(call, caller(call), fields.report_id)
    // A locked expense can still move to another report.
    Object.assign(expense, expense.locked_for_edit ? pick(fields, 'report_id') : fields)
    return stored(call, expense)
  },

  /** The phone sends a document that it adds alone: it joins the others. */
  'PATCH /api/expenses/:id': (call) => {
    const expense = changeable(call)
    const { attachments, ...fields } = given(call, expense)
    // Type and id together make the key, so two documents of different types may share an id. For
    // a key in both lists the stored document wins, because `unionBy` keeps the first; a missing
    // list counts as empty.
    const all = unionBy(expense.attachments, attachments, ({ id, type }) => `${type} ${id}`)
    Object.assign(expense, fields, { attachments: all })
    return stored(call, expense)
  },

  'DELETE /api/expenses/:id': (call) => {
    const expense = deletable(call)
    takeApart(call.state, expense._id)
    call.state.expenses = call.state.expenses.filter((one) => one !== expense)
    touch(call.state, expense.user_id)
    return ok()
  },
}

/**
 * Finds by the route's id and checks no rights: a caller must add `maySee`, or go through
 * `changeable` or `deletable` instead.
 */
export function named({ state, params }: Call): Expense {
  const found = state.expenses.find((one) => one._id === params.id)
  if (!found) throw notFound()
  return found
}

export const shown = (call: Call, expense: Expense) =>
  related('expense', expense, call.query.with, { state: call.state })

/**
 * Without `before` the request is a creation; with it, the stored expense serves for comparing
 * JSON fields and for deciding what is required.
 */
function given(call: Call, before?: Expense) {
  const sent = shaped(call.fields, shape)
  const known = (before ?? {}) as unknown as Record<string, unknown>
  // Names in `kept` are dropped without an error, so a client can send back a whole record. The
  // pictures are worked out from `sent`, which still has `images` and the remote paths, and their
  // result is spread last so that it isn't dropped with them.
  const fields = {
    ...mapValues(omit(sent, kept), (value, key) => (shape[key] === 'json' ? asBefore(value, known[key]) : value)),
    ...picturesNamed(call.state, sent),
  }
  // A creation needs all three. A change needs one only if it was sent and had a value before: a
  // card's expense with type_id null may send null again, but an amount of 12 can't be emptied.
  need(
    fields,
    required.filter((key) => !before || (key in fields && known[key] != null)),
  )
  checkReferences(call.state, caller(call), fields, known)
  return fields
}

/** Nobody stores an expense in another person's name, nor in a company that the request doesn't name. */
function checkOwner({ fields }: Call, user: Person, company: number): void {
  // A missing id passes, as do null and 0; any other must match. Number() lets ids sent as text
  // match.
  if (fields.user_id && Number(fields.user_id) !== user.id) throw unauthorized()
  if (fields.company_id && Number(fields.company_id) !== company) throw unauthorized()
}

/**
 * Doesn't look at locked_for_edit, because PUT still has to move a locked expense to another
 * report.
 */
export function changeable(call: Call): Expense {
  const user = caller(call)
  const expense = named(call)
  checkOwner(call, user, expense.company_id)
  if (expense.user_id !== user.id || !mayDo(call.state, user, 'expenses', 'update', expense)) throw unauthorized()
  checkReport(call, user, expense.report_id)
  return expense
}

/** A report under review takes no changes. */
function checkReport(call: Call, user: Person, id: string | null | undefined): void {
  // An expense outside any report has nothing to check. An unknown report is answered as a wrong
  // field, somebody else's as unauthorized.
  if (!id) return
  const report = call.state.reports.find((one) => one._id === id)
  if (!report) throw invalid({ report_id: ['El informe no existe.'] })
  if (report.user_id !== user.id || !mayFill(call.state, user, report)) throw unauthorized()
}

/**
 * Stricter than `changeable`: either of the two locks is enough to refuse.
 */
export function deletable(call: Call): Expense {
  const user = caller(call)
  const expense = named(call)
  const allowed = expense.user_id === user.id && mayDo(call.state, user, 'expenses', 'destroy', expense)
  if (!allowed || expense.locked_for_edit || expense.locked_for_delete) throw unauthorized()
  checkReport(call, user, expense.report_id)
  return expense
}

/**
 * The last step of a write, to be called once the expense holds its new fields, since the answer
 * is built from it. Alerts stay untouched unless the request brings an array of them.
 */
export function stored(call: Call, expense: Expense) {
  keepPictures(call, expense)
  if (Array.isArray(call.fields.alerts)) expense.alerts = keptAlerts(call, expense)
  touch(call.state, expense.user_id)
  return ok(shown(call, expense))
}

/** What is sent changes the alerts that are there, or joins them: one for each rule, or each of its parts. */
function keptAlerts({ state, fields }: Call, expense: Expense): Alert[] {
  const known = state.expenses.flatMap((one) => one.alerts ?? [])
  // New ids run on from the highest over all expenses, not only this one: after 41 comes 42. The 0
  // makes the first id 1 when there are no alerts yet.
  let last = Math.max(0, ...known.map((alert) => Number(alert.id)))
  const ruleOf = (alert: Alert) => `${alert.alert_types_company_id} ${alert.extra_data?.rule_id ?? ''}`
  // Rule 7 without a part and rule 7 with part 3 have different keys, so they are two alerts. One
  // sent under a known key replaces the old alert but keeps its id; alerts that aren't sent
  // remain.
  const alerts = new Map(expense.alerts?.map((alert) => [ruleOf(alert), alert]))
  for (const sent of fields.alerts) {
    const alert = shaped(sent, alertShape) as Alert
    const before = alerts.get(ruleOf(alert))
    const extra_data = asBefore(alert.extra_data ?? null, before?.extra_data) as Alert['extra_data']
    const description = alert.description ?? ''
    alerts.set(ruleOf(alert), { ...alert, description, extra_data, id: before?.id ?? ++last })
  }
  return [...alerts.values()]
}
