import { globalConfig } from '../core/config/global'
import type { Allowance } from '../core/records/allowance'
import type { Category } from '../core/records/category'
import type { Helpers } from '../ui/templates'
import { findCategory } from './category_tree'

const { types, category_icons } = globalConfig.tickets

/** Types arrive as numbers or as the text of an attribute. */
const isMileage = (typeId: unknown) => Number(typeId) === types.km

export const categoriesHelper = {
  inc: (value: unknown) => Number.parseInt(String(value), 10) + 1,
  getIds: (records?: { id: unknown } | { id: unknown }[]) => {
    const ids = [records ?? []].flat().map(({ id }) => id)
    return ids.length > 0 ? ids.join(',') : undefined
  },
  getCategoryIcon: (id: number) => category_icons[id] ?? '',

  /** Allowances share the field that names the category. */
  getTypeCategoryIcon(typeId: unknown, id: unknown, categories: Category[] = [], allowances: Allowance[] = []) {
    if (isMileage(typeId)) return 'icon-kilometros'
    const named = findCategory(id, categories) ?? allowances.find((allowance) => allowance.id === id)
    return named?.icon || 'icon-help'
  },
} satisfies Helpers

export type CategoriesHelper = typeof categoriesHelper
