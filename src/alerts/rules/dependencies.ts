import { get, groupBy } from 'lodash-es'
import { round } from '../../ui/values/numbers'
import { compareFieldValue } from '../../ui/values/rule_operators'
import { sumOf } from './amounts'
import { type Checked, expensesOfReport, type Rule } from './rule'

type Kind = 'category' | 'entity'

/** Expenses that need others beside them in their report, as a flight needs a way to the airport. */
interface Dependency {
  origin_type: Kind
  origin_id: number | string
  needed?: Need[]
}

interface Need {
  need_type: Kind
  need_ids?: (number | string)[]
  /** How much of the one field's sum the other's has to be, at least. */
  threshold?: number
  threshold_field_origin?: string
  threshold_field_destination?: string
  mandatory_fields_destination?: { field: string; operator: string; value: unknown }[]
}

const ofKind = (expenses: Checked[], kind: Kind, id: number | string) =>
  expenses.filter((expense) => expense[kind === 'category' ? 'category_id' : 'type_id'] === Number(id))

function isMet(need: Need, origins: Checked[], expenses: Checked[]): boolean {
  const { threshold, threshold_field_origin: from, threshold_field_destination: to } = need
  const hasFields = (expense: Checked) =>
    (need.mandatory_fields_destination ?? []).every(({ field, operator, value }) =>
      compareFieldValue(get(expense, field), operator, value),
    )
  return (need.need_ids ?? []).some((id) => {
    const found = ofKind(expenses, need.need_type, id)
    if (!threshold || !from || !to) return found.some(hasFields)
    const total = sumOf(origins, from)
    return total > 0 && sumOf(found, to) >= round(total * threshold, 6) && found.every(hasFields)
  })
}

export const missingExpense: Rule<{ expenses?: Dependency[] }> = {
  typesMatter: 'never',
  overriddenBy: 'statuses',
  isBroken({ expenses: dependencies = [] }, element, context) {
    if (!context.expenses && !context.relatedElements) return undefined
    const expenses = expensesOfReport(element, context)
    const needsOf = dependencies.flatMap(({ origin_type, origin_id, needed = [] }) =>
      needed
        .filter(({ need_ids }) => need_ids?.length)
        .map((need) => ({ need, origin_type, origin_id, key: `${origin_type} ${origin_id} ${need.need_type}` })),
    )
    return Object.values(groupBy(needsOf, 'key')).some((needs) => {
      const origins = ofKind(expenses, needs[0]!.origin_type, needs[0]!.origin_id)
      return origins.length > 0 && !needs.some(({ need }) => isMet(need, origins, expenses))
    })
  },
  extraData: ({ message }, { category_id, type_id }) => ({ message, category_id, type_id }),
}
