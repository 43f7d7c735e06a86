import { caller } from '../access.ts'
import { ok } from '../answers.ts'
import type { Requests } from '../call.ts'
import { related } from '../relations.ts'

export const expenses: Requests = {
  'GET /api/expenses': (call) => {
    const user = caller(call)
    const mine = call.state.expenses.filter((expense) => expense.user_id === user.id)
    return ok(mine.map((expense) => related('expense', expense, call.query.with, { state: call.state, user })))
  },
}
