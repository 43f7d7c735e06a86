import type { Category, Tariff } from '../core/records/category'

/** What a report was approved with: its own limits in place of the categories'. */
interface ReportTariff {
  categories?: (Tariff & { id: number })[]
}

/** Roots go before children; ids are compared as they are, so the text "7" finds nothing. */
export function findCategory(id: unknown, categories: Category[]): Category | undefined {
  return (
    categories.find((category) => category.id === id) ??
    categories.flatMap((category) => category.children ?? []).find((child) => child.id === id)
  )
}

/** The tree as a flat list: each root, then its children. */
export function getCategoriesAtRootLevel(tree: Category[]): Category[] {
  return tree.flatMap(({ children = [], ...root }) => [root, ...children])
}

/** The flat list with the report's limits alone. The given records stay as they are. */
export function getCategoriesFromTariff(tariff: ReportTariff, categories: Category[]): Category[] {
  return getCategoriesAtRootLevel(categories).map((category) => {
    const own = tariff.categories?.find(({ id }) => id === category.id)
    return { ...category, tariffs: own ? [{ pivot: own.pivot }] : [] }
  })
}

/** The catch-all category ends the list, so that it is the one cut off where only the first ones show. */
export function withCatchAllLast(categories: Category[]): Category[] {
  const catchAll = categories.find(({ id }) => id === 0)
  return catchAll ? [...categories.filter((category) => category !== catchAll), catchAll] : categories
}
