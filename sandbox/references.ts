import { invalid, message } from './answers.ts'
import type { Person, State } from './state.ts'

type Known = (state: State, user: Person) => { id: number }[]

/** Where the records stand that another one names. Allowances share the field of the categories. */
const lists: Record<string, Known> = {
  category_id: ({ categories, allowances }) => [
    { id: -1 },
    ...categories.flatMap((one) => [one, ...(one.children ?? [])]),
    ...allowances,
  ],
  cost_center_id: (state) => state.cost_centers,
  department_id: (state) => state.departments,
  payment_method_id: (state) => state.payment_methods,
  tax_model_id: (state) => state.tax_models,
  vehicle_type_id: (state) => state.vehicle_types,
  card_id: (state, user) => state.cards.filter((card) => card.user_id === user.id),
  report_type_id: (state) => state.report_types,
  advance_payment_id: (state, user) => state.advance_payments.filter((advance) => advance.user_id === user.id),
}

/** Refuses ids that nobody has; what a record had before it may keep. */
export function checkReferences(
  state: State,
  user: Person,
  fields: Record<string, unknown>,
  before: Record<string, unknown> = {},
): void {
  const wrong = Object.entries(lists).filter(([key, known]) => {
    const id = fields[key]
    return id != null && id !== before[key] && !known(state, user).some((one) => one.id === id)
  })
  if (wrong.length > 0) throw invalid(Object.fromEntries(wrong.map(([key]) => [key, [message.wrong]])))
}
