import { type Checked, dateOf, otherExpenses, type Rule, storedCopy } from './rule'

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** Two expenses that pay for the same thing: an allowance with a night's sleep, and the hotel. */
export const incompatibleOnOneDay: Rule<{
  incompatible_categories_ids?: unknown
  incompatible_entities_ids?: unknown
}> = {
  isBroken(config, element, context) {
    const [categories, types] = [listOf(config.incompatible_categories_ids), listOf(config.incompatible_entities_ids)]
    const day = dateOf(element.date)
    if (!day || categories.length + types.length === 0) return false
    if (!context.expenses) return undefined
    return otherExpenses(context)
      .filter(({ category_id, type_id }) => categories.includes(category_id) || types.includes(type_id))
      .some((other) => {
        const date = dateOf(other.date)
        // One at midnight has no time of its own, and may belong to the night before.
        return date?.isSame(day, 'day') && date.isAfter(day.startOf('day'))
      })
  },
}

/** Merchants that the company wants nothing from; with an operator, the only ones that it wants something from. */
export const merchant: Rule<{ cifs?: unknown[]; operator?: unknown }> = {
  isBroken: ({ cifs, operator }, { cif }) => listOf(cifs).includes(cif) !== Boolean(operator),
}

interface Detached {
  checkDetachDepartment?: boolean
  checkDetachCostCenter?: boolean
  checkDetachReport?: boolean
}

/** A stored expense that loses what it belonged to. */
export const detachedExpense: Rule<Detached> = {
  isBroken({ checkDetachDepartment, checkDetachCostCenter, checkDetachReport }, element, context) {
    if (!context.expenses) return undefined
    const stored: Checked | undefined = storedCopy(context)
    const loses = (field: 'department_id' | 'cost_center_id' | 'report_id') => stored?.[field] && !element[field]
    return Boolean(
      (checkDetachDepartment && loses('department_id')) ||
        (checkDetachCostCenter && loses('cost_center_id')) ||
        (checkDetachReport && loses('report_id')),
    )
  },
}
