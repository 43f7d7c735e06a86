import { globalConfig } from '../core/config/global'
import type { Expense } from '../core/records/expense'

/** An expense, or what a form says of one: its ids may be texts. */
export type Counted = {
  [Name in 'user_id' | 'company_id' | 'date' | 'type_id' | 'category_id']?: Expense[Name] | string
}

const isSame = (one: unknown, other: unknown) => String(one) === String(other)
const isMileage = ({ type_id }: Counted) => Number(type_id) === globalConfig.tickets.types.km
const dayOf = ({ date }: Counted) => date?.slice(0, 10)

type Rule = (expense: Expense, element: Counted) => boolean

/** The user's other expenses of the same day that a rule finds alike; only those of the given types count. */
const onSameDay =
  (isAlike: Rule) =>
  (expenses: Expense[], elementId: unknown, element: Counted, validEntities: number[] = []): Expense[] =>
    expenses.filter(
      (expense) =>
        expense._id !== elementId &&
        isSame(expense.user_id, element.user_id) &&
        isSame(expense.company_id, element.company_id) &&
        dayOf(expense) === dayOf(element) &&
        validEntities.includes(expense.type_id as number) &&
        isAlike(expense, element),
    )

const hasSameType: Rule = (expense, element) => isSame(expense.type_id, element.type_id)
const hasSameCategory: Rule = (expense, element) => isSame(expense.category_id, element.category_id)

/** Mileage has no category: all of it counts as one. */
export const getSameCategoryAndDayExpensesCount = onSameDay((expense, element) =>
  isMileage(element) ? isMileage(expense) : !isMileage(expense) && hasSameCategory(expense, element),
)

export const getSameEntityAndDayExpensesCount = onSameDay(hasSameType)
