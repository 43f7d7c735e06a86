/*
 * Builds the whole state of the sample company and lays the caller's wishes over it. It first
 * makes the expenses of each spender, numbers them in one go, then enriches and files them, and at
 * last gathers them with the fixed tables. The steps change the expense objects in place:
 * `expenses`, `mine` and `crowd` are different arrays that hold the same objects. Their order
 * therefore matters, as later steps read what earlier ones have set.
 */
import type { Expense } from '../../src/core/records/expense.ts'
import { merged } from '../merge.ts'
import { type Person, type State, utc } from '../state.ts'
import { advancePaymentLines, advancePayments } from './advances.ts'
import { allowances, categories } from './categories.ts'
import { companies, departments, roles } from './companies.ts'
import { countries } from './countries.ts'
import { invoiceTwin, withDetails, withOddities, withPapers } from './details.ts'
import { everyList, everyRelationship } from './every_field.ts'
import { entities, externalLists, fieldRelationships } from './fields.ts'
import { companyRoutes, travels, trips, usualRoutes, vehicleTypes, withRoutes } from './journeys.ts'
import { banners, notifications } from './messages.ts'
import { bankMovements } from './movements.ts'
import { paymentMethods } from './payment_methods.ts'
import { cards, delegations, people } from './people.ts'
import { costCenters } from './places.ts'
import { fileByMonth, fileByTrip } from './reports.ts'
import { spending } from './spending.ts'
import { taxModels } from './taxes.ts'
import { advancePaymentStatuses, reportStatuses, reportStatusPermissions, reportTypes, workflows } from './workflows.ts'
import { cardMovements, mccGroups, withCardPayments, zelCards } from './zel_cards.ts'

/** Who has expenses, and in which company; the first person has the most. */
const main = 101
/**
 * The first entry has to stay first, as index 0 gets the long history and the trips. Every id must
 * exist in `people()`, because the lookup asserts that it finds someone. Person 103 appears twice,
 * once with company 12, and has separate expenses for each.
 */
const spenders: [user: number, company?: number][] = [
  [main],
  [102],
  [103],
  [103, 12],
  [104],
  [105],
  [106],
  [111],
  [115],
  [116],
  [117],
  [121],
  [122],
  [123],
  [124],
  [125],
  [126],
  [127],
  [128],
  [118, 12],
]

/**
 * The sample company with `over` laid upon it. A number in place of the expenses makes that many for
 * the first employee, over three years; `crowded_report` adds that many to the newest report, and `days` is how long
 * the first employee has been on the road.
 */
export function sampleCompany(over: Record<string, unknown> = {}): State {
  // The three named keys steer the making of the data; `rest` is what gets laid over the finished
  // state. `days` has no effect when a number of expenses is asked for, since that case uses 3 *
  // 365.
  const { expenses: wanted, crowded_report: crowded, days = 365, ...rest } = over
  const many = typeof wanted === 'number' ? wanted : undefined
  const base = { users: people(), roles: roles(), report_statuses: reportStatuses() }
  const lives = spenders.map(([id, company], index) => {
    const owner = base.users.find((one) => one.id === id)!
    if (index === 0)
      return { owner, expenses: many === undefined ? spending(owner, Number(days), 1) : several(owner, many, 3 * 365) }
    // The others get 45 days, with their own id as the seed, so their lives differ from one
    // another.
    return { owner, expenses: spending(owner, 45, id, company) }
  })
  // They lie in one report, the newest of the first employee.
  const crowd = typeof crowded === 'number' ? several(lives[0]!.owner, crowded, 25) : []
  // The first employee's expenses come first and the crowd last, so his ids start at e1. If he had
  // 400, the next person would start at e401. Numbering waits until all are joined, or ids would
  // repeat.
  const expenses = [...lives.flatMap((life) => life.expenses), ...crowd]
  for (const [index, expense] of expenses.entries())
    Object.assign(expense, { _id: `e${index + 1}`, id: `e${index + 1}` })
  withDetails(expenses)
  const mine = lives[0]!.expenses
  const ofTrips = fileByTrip(base, lives[0]!.owner, mine, trips)
  // The crowd is not part of `lives`, so the monthly filing does not see it; its report is set by
  // hand.
  for (const expense of crowd) expense.report_id = 'r1'
  const ofMonths = lives.map(({ owner, expenses }, index) => {
    // Leaves out what already lies in a report, so that nothing is filed twice.
    const others = expenses.filter((one) => one.report_id === null)
    // The last argument keeps the spenders 100 apart: 1 for the first, 101 for the second, 1901
    // for the twentieth.
    return fileByMonth(base, owner, others, 1 + index * 100)
  })
  withOddities(mine)
  withRoutes(mine)
  withCardPayments(mine)
  withPapers(mine)

  // Takes the next free id: after 900 expenses it is e901. It has to be worked out before the push
  // below, and is skipped when the caller asked for an exact number of expenses.
  const twins = many === undefined ? invoiceTwin(mine, `e${expenses.length + 1}`) : undefined
  if (twins) expenses.push(twins.invoice)

  const state: State = {
    ...base,
    companies: companies(),
    departments: departments(),
    delegations: delegations(),
    cards: cards(),
    ...bankMovements(mine),
    zel_cards: zelCards(),
    zel_card_movements: cardMovements(mine),
    mcc_groups: mccGroups(),
    expenses,
    reports: [...ofMonths.flat(), ...ofTrips],
    report_statuses_permissions: reportStatusPermissions(),
    workflows: workflows(),
    signatures: [{ record: 'r52', transition: 301, user: 114 }],
    report_types: reportTypes(),
    entities: entities(),
    categories: categories(),
    cost_centers: costCenters(),
    countries: countries(),
    tax_models: taxModels,
    payment_methods: paymentMethods(),
    external_lists: [...externalLists(), ...companyRoutes(), ...everyList()],
    field_relationships: [...fieldRelationships(), ...everyRelationship()],
    allowances: allowances(),
    vehicle_types: vehicleTypes(),
    travels: travels(),
    usual_routes: usualRoutes(main),
    advance_payments: advancePayments(base),
    advance_payment_lines: advancePaymentLines(base.users),
    advance_payment_statuses: advancePaymentStatuses(),
    notifications: notifications(main, mine, twins),
    banners: banners(114),
    devices: [],
    pictures: [],
    files: [],
    documents: [],
    receipt_templates: [],
    crash_reports: [],
    analytics: [],
    token_seconds: 900,
    started: utc(),
    changed: {},
    last_ids: {},
  }
  // A number has already been used up and must not replace the list it produced, so it is left
  // out. Anything else given as `expenses`, such as an array, is put back to be merged.
  return merged(state, many === undefined && wanted !== undefined ? { ...rest, expenses: wanted } : rest)
}

/** The lives of several people make a long list. */
function several(owner: Person, count: number, days: number): Expense[] {
  const found: Expense[] = []
  // Each seed adds one whole life until there are enough. If a life had 400 expenses and 1000 were
  // wanted, seeds 1 to 3 would give 1200, and the slice cuts them to 1000. A count of 0 gives an
  // empty list. `days` must be long enough to yield expenses, or the loop would not end.
  for (let seed = 1; found.length < count; seed += 1) found.push(...spending(owner, days, seed))
  return found.slice(0, count)
}
