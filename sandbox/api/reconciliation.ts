/*
 * Links bank movements with expenses, as pairs or in groups, and undoes such links. Handlers find
 * records through `mine` and `own`, which confine them to the caller; `differences` then measures
 * how far the two sides lie apart, and `reconciled` decides by that whether a link needs a reason.
 * A link lives in two places that must change together: a group in `state.reconciliations` and the
 * `conciliation_status` of its records. `reconciled` writes both, `takeApart` clears both.
 */
import { sumBy } from 'lodash-es'
import type { Expense } from '../../src/core/records/expense.ts'
import type { Movement } from '../../src/core/records/movement.ts'
import { caller, companyId, isGranted } from '../access.ts'
import { invalid, message, need, notFound, ok, unauthorized } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { listed } from '../lists.ts'
import { related } from '../relations.ts'
import { money } from '../sample/spending.ts'
import { type State, touch } from '../state.ts'

/** What the company lets pass: euros, and days between payment and receipt. */
const tolerance = { amount: 1, days: 3 }

/** Brings what the bank says together with what people have recorded. */
export const reconciliation: Requests = {
  'GET /api/movements': (call) => {
    const { description, mov_date_min, mov_date_max, amount_min, amount_max, status } = call.query
    const statuses = numbers(status)
    const cards = numbers(call.query.cards)
    // A filter that is absent or empty lets everything pass, and the bounds are inclusive. Dates
    // are compared as text, day only: cut to ten characters, a movement of `2024-03-05 18:00:00`
    // still fits a maximum of `2024-03-05`.
    const found = own(call).filter(
      (one) =>
        (!description || one.description.toLowerCase().includes(description.toLowerCase())) &&
        (!mov_date_min || one.mov_date.slice(0, 10) >= mov_date_min) &&
        (!mov_date_max || one.mov_date.slice(0, 10) <= mov_date_max) &&
        (!amount_min || one.amount >= Number(amount_min)) &&
        (!amount_max || one.amount <= Number(amount_max)) &&
        (!statuses || statuses.includes(one.conciliation_status)) &&
        (!cards || cards.includes(one.card_id)),
    )
    return listed(call, found, (movement) => shown(call, movement))
  },
  'GET /api/movements/:id': (call) => ok(shown(call, movementNamed(call, call.params.id))),

  'GET /api/movements/:id/reconcile-multiple': (call) => {
    const { _id } = movementNamed(call, call.params.id)
    // A movement is looked for in the whole group, so any member leads to all the others.
    const group = call.state.reconciliations.find((one) => one.movement_ids.includes(_id))
    if (!group) throw notFound()
    return ok({
      expenses: group.expense_ids.map((id) => ({ ...expenseNamed(call, id), pivot: { motif: group.motif ?? null } })),
      movements: group.movement_ids.map((id) => movementNamed(call, id)),
    })
  },

  'POST /api/expenses/:id/actions/match-reconcile-diffs': (call) => {
    const { expense, movement } = pairOf(call)
    const card_id = { expense: { card_id: expense.card_id }, movement: { card_id: movement.card_id } }
    // `card_id` must follow the spread: it replaces the detailed comparison from `differences`
    // with just the two card ids.
    return ok({ ...differences(call, [expense], [movement]), card_id })
  },
  'POST /api/expenses/match-reconcile-diffs-multiple': (call) => {
    const { expenses, movements } = namedIn(call)
    return ok({ expenses, movements, diffs: differences(call, expenses, movements) })
  },

  'POST /api/expenses/reconcile-multiple': (call) => {
    const { expenses, movements } = namedIn(call)
    return reconciled(call, expenses, movements, call.fields.motif)
  },
  'POST /api/expenses/:id/actions/reconcile': (call) => {
    const { expense, movement } = pairOf(call)
    // Whoever has had no answer asks again.
    const isTogether = call.state.reconciliations.some(
      (one) => one.expense_ids.includes(expense._id) && one.movement_ids.includes(movement._id),
    )
    // The repeated request succeeds without changing anything. Passed on to `reconciled`, it would
    // be refused, as neither record is open any more.
    if (isTogether) return ok()
    return reconciled(call, [expense], [movement], 'Emparejado automáticamente')
  },

  'POST /api/expenses/:id/actions/deconcile': (call) => {
    checkGrant(call, 'deconcile')
    const { _id } = expenseNamed(call, call.params.id)
    // One expense is enough to free its whole group, movements and other expenses included.
    if (!takeApart(call.state, _id)) throw notFound()
    touch(call.state, caller(call).id)
    return ok()
  },

  /** Pairs that the service would make by itself: alike in amount and day. */
  'POST /api/cards/:id/actions/match-reconcile': (call) => {
    const open = own(call).filter((one) => one.conciliation_status === 0 && one.card_id === Number(call.params.id))
    // Only proposes, links nothing. An empty list makes `flatMap` drop the expense; the others
    // come with all movements that fit, so one movement may appear under several expenses.
    const pairs = mine(call).flatMap((expense) => {
      if (expense.conciliation_status !== 0 || expense.card_id !== Number(call.params.id)) return []
      const movements = open.filter((movement) => {
        // Both limits are inclusive: 1 apart in amount and 3 days apart still makes a pair.
        const { amount, date } = differences(call, [expense], [movement])
        return amount.insideTolerance && date.insideTolerance
      })
      return movements.length > 0 ? { expense, movements } : []
    })
    return ok(pairs)
  },
}

/** Frees all that was reconciled together with an expense; false when nothing was. */
export function takeApart(state: State, expenseId: string): boolean {
  const group = state.reconciliations.find((one) => one.expense_ids.includes(expenseId))
  if (!group) return false
  // Status 0 makes the records open again, so that `match-reconcile` can propose them and
  // `reconciled` accept them.
  for (const movement of state.movements)
    if (group.movement_ids.includes(movement._id)) movement.conciliation_status = 0
  for (const expense of state.expenses)
    if (group.expense_ids.includes(expense._id)) Object.assign(expense, { conciliation_status: 0, movement_ids: [] })
  state.reconciliations = state.reconciliations.filter((one) => one !== group)
  return true
}

/** "0,1", or a list, or a single number. */
const numbers = (value: string | string[] | undefined) =>
  value === undefined || value === '' ? undefined : [value].flat().join().split(',').map(Number)

function mine(call: Call): Expense[] {
  const user = caller(call)
  const company = companyId(call, user)
  return call.state.expenses.filter((one) => one.user_id === user.id && one.company_id === company)
}

/**
 * A movement is the caller's through its card: the user's cards are gathered first, then the
 * movements made with them.
 */
function own(call: Call): Movement[] {
  const user = caller(call)
  companyId(call, user)
  const cards = call.state.cards.filter((card) => card.user_id === user.id).map((card) => card.id)
  return call.state.movements.filter((one) => cards.includes(one.card_id))
}

const shown = (call: Call, movement: Movement) => related('movement', movement, call.query.with, call)

/**
 * Somebody else's movement gets the same answer as one that doesn't exist. `expenseNamed` does
 * likewise for expenses.
 */
function movementNamed(call: Call, id: string | undefined): Movement {
  const found = own(call).find((one) => one._id === id)
  if (!found) throw notFound()
  return found
}

function expenseNamed(call: Call, id: string | undefined): Expense {
  const found = mine(call).find((one) => one._id === id)
  if (!found) throw notFound()
  return found
}

const pairOf = (call: Call) => ({
  expense: expenseNamed(call, call.params.id),
  movement: movementNamed(call, call.query.movement_id),
})

/**
 * One id that can't be found refuses the whole request, before anything has changed.
 */
function namedIn(call: Call) {
  need(call.fields, ['expense_ids', 'movement_ids'])
  return {
    expenses: call.fields.expense_ids.map((id: string) => expenseNamed(call, id)) as Expense[],
    movements: call.fields.movement_ids.map((id: string) => movementNamed(call, id)) as Movement[],
  }
}

/** How far the two sides are apart, field by field, with the values of each record. */
function differences({ state }: Call, expenses: Expense[], movements: Movement[]) {
  // Whole days, so two times on the same day are 0 apart. Sorted, the last less the first is the
  // widest gap: days 10, 12 and 15 give 5. For a pair whose expense has no date the gap is NaN,
  // which counts as outside the tolerance.
  const days = [...expenses.map((one) => one.date ?? ''), ...movements.map((one) => one.mov_date)]
    .map((date) => Date.parse(date.slice(0, 10)) / 86_400_000)
    .sort((a, b) => a - b)
  // Sums are compared, not single records: expenses of 30 and 20 against one movement of 50 differ
  // by 0.
  const amount = money(Math.abs(sumBy(expenses, 'amount') - sumBy(movements, 'amount')))
  const date = days.at(-1)! - days[0]!
  // No card counts as a value of its own: card 4 on one side and none on the other make two
  // values, a difference of 1.
  const cards = new Set([...expenses, ...movements].map((one) => one.card_id ?? null))
  // Takes one key for each side because the records name the same thing differently, as with
  // `mov_date` and `date`.
  const values = (ofMovement: keyof Movement, ofExpense: keyof Expense) => ({
    errors: [],
    movements: movements.map((one) => one[ofMovement]),
    expenses: expenses.map((one) => one[ofExpense]),
  })
  const digits = ({ card_id }: Expense | Movement) => state.cards.find((card) => card.id === card_id)?.card_num
  return {
    amount: { diff: amount, insideTolerance: amount <= tolerance.amount, ...values('amount', 'amount') },
    date: { diff: date, insideTolerance: date <= tolerance.days, ...values('mov_date', 'date') },
    card_id: {
      diff: cards.size - 1,
      errors: [],
      insideTolerance: false,
      movements: movements.map(digits),
      expenses: expenses.map(digits),
    },
  }
}

/**
 * All checks come before the first write, so a refused request leaves the records as they were.
 */
function reconciled(call: Call, expenses: Expense[], movements: Movement[], motif?: string) {
  checkGrant(call, 'reconcile')
  const isOpen = (one: Expense | Movement) => !one.conciliation_status
  if (![...expenses, ...movements].every(isOpen)) throw invalid({ expense_ids: [message.taken] })
  const { amount, date, card_id } = differences(call, expenses, movements)
  const isEqual = amount.diff === 0 && date.diff === 0 && card_id.diff === 0
  // Any gap in days or cards needs a reason, even a day that is within the tolerance; an amount
  // needs one only beyond it. So 50.40 against 50, same day and card, passes without a reason but
  // isn't equal.
  const needsReason = date.diff !== 0 || card_id.diff !== 0 || !amount.insideTolerance
  if (needsReason) need({ motif }, ['motif'])

  const movement_ids = movements.map((one) => one._id)
  // 1 for sides without any difference, 2 for those linked in spite of one.
  const conciliation_status = isEqual ? 1 : 2
  for (const movement of movements) movement.conciliation_status = conciliation_status
  for (const expense of expenses) Object.assign(expense, { conciliation_status, movement_ids })
  // Must come after `differences`, since it may change the very amount that was compared. In a
  // larger group it wouldn't be clear which movement paid which expense.
  if (expenses.length === 1 && movements.length === 1) takeOverRate(expenses[0]!, movements[0]!)
  const expense_ids = expenses.map((one) => one._id)
  // An equal match keeps no reason, even if one was given.
  call.state.reconciliations.push({ movement_ids, expense_ids, motif: isEqual ? undefined : motif })
  touch(call.state, caller(call).id)
  return ok()
}

/** Of a price in another currency, the bank knows what it came to. */
function takeOverRate(expense: Expense, { amount, currency_code, currency_conversion: paid }: Movement): void {
  // An expense of 100 USD, paid by a movement of 92 EUR whose conversion says 100 USD, gets the
  // amount 92. If the currency or the original amount doesn't agree, the expense stays as it is.
  const { original_amount, original_currency_code: paidIn } = paid ?? {}
  const isForeign = paidIn !== currency_code && paidIn === expense.currency
  if (isForeign && Number(expense.rate_amount) === original_amount) expense.amount = amount
}

function checkGrant(call: Call, action: string): void {
  const user = caller(call)
  if (!isGranted(user, companyId(call, user), action)) throw unauthorized()
}
