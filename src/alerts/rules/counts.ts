import { globalConfig } from '../../core/config/global'
import { modules } from '../../core/registry'
import { type Checked, dateOf, otherExpenses, type Rule } from './rule'

/** What the counts of a day take: an expense whose ids may be texts. */
export type Counted = Parameters<typeof modules.expenseController.getSameEntityAndDayExpensesCount>[2]

/** A second dinner on one day. */
export const expensesOfCategoryAndDay: Rule<{ numExpensesByCategoryAndDay?: number }> = {
  isBroken({ numExpensesByCategoryAndDay: most, categories, entities_ids }, element, { expenses, elementId }) {
    const category = Number.parseInt(String(element.category_id), 10)
    if (most == null || (categories && !categories.some(({ id }) => id === category))) return false
    // One that may not be there at all needs no others to compare with.
    if (!expenses) return most < 1 || undefined
    const { getSameCategoryAndDayExpensesCount: alike } = modules.expenseController
    return alike(expenses, elementId, element as Counted, entities_ids).length + 1 > most
  },
  extraData: ({ message, numExpensesByCategoryAndDay = null }) => ({ message, numExpensesByCategoryAndDay }),
}

const isSame = (one: unknown, other: unknown) => String(one) === String(other)
const isMileage = ({ type_id }: Checked) => Number(type_id) === globalConfig.tickets.types.km

/** A month's expenses of a kind belong into one report: of a category, of a type, or of both. */
export const oneReportAMonth: Rule<{ scope?: ('entity' | 'category')[] }> = {
  onlyWarns: true,
  isBroken({ scope }, element, context) {
    const date = dateOf(element.date)
    if (!scope || !element.report_id || !date) return false
    const [byCategory, byType] = [scope.includes('category'), scope.includes('entity')]
    // Mileage has no category.
    if (byCategory && !byType && isMileage(element)) return false
    const alike = otherExpenses(context).filter(
      ({ category_id, type_id }) =>
        (!byCategory || isSame(category_id, element.category_id)) && (!byType || isSame(type_id, element.type_id)),
    )
    const inReport = alike.find(({ report_id }) => report_id === element.report_id)
    const isOfOtherMonth = inReport !== undefined && dateOf(inReport.date)?.month() !== date.month()
    const isElsewhere = alike.some(
      (other) => other.report_id && other.report_id !== element.report_id && dateOf(other.date)?.isSame(date, 'month'),
    )
    return isOfOtherMonth || isElsewhere
  },
}
