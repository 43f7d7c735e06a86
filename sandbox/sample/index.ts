import type { Expense } from '../../src/core/records/expense.ts'
import { merged } from '../merge.ts'
import type { State } from '../state.ts'
import { companies, departments, roles } from './companies.ts'
import { cards, delegations, people } from './people.ts'
import { spending } from './spending.ts'

const main = 101

/**
 * The sample company with `over` laid upon it. A number in place of the expenses makes that many for
 * the first employee, over three years.
 */
export function sampleCompany(over: Record<string, unknown> = {}): State {
  const { expenses, ...rest } = over
  const many = typeof expenses === 'number' ? expenses : undefined
  const state: State = {
    users: people(),
    companies: companies(),
    departments: departments(),
    roles: roles(),
    delegations: delegations(),
    cards: cards(),
    devices: [],
    expenses: numbered(many === undefined ? spending(main, 190, 1) : spread(many)),
    reports: [],
    token_seconds: 900,
    changed: {},
  }
  return merged(state, many === undefined ? over : rest)
}

function spread(count: number) {
  const found: ReturnType<typeof spending> = []
  for (let seed = 1; found.length < count; seed += 1) found.push(...spending(main, 3 * 365, seed))
  return found.slice(0, count)
}

const numbered = (list: ReturnType<typeof spending>): Expense[] =>
  list.map((expense, index) => ({ _id: `e${index + 1}`, id: `e${index + 1}`, ...expense }))
