import { expect, test } from 'vitest'
import type { Category } from '../core/records/category'
import { findCategory, getCategoriesFromTariff, withCatchAllLast } from './category_tree'

const category = (id: number, more: Partial<Category> = {}): Category => ({ id, name: `c${id}`, icon: '', ...more })
const limit = { pivot: { max_amount: 50, pay_max: 0 } }

const tree = [
  category(1, { children: [category(7), category(2, { name: 'child' })], tariffs: [limit] }),
  category(0),
  category(2),
]

test('roots are found before children, by strictly equal ids', () => {
  expect(findCategory(7, tree)?.name).toBe('c7')
  expect(findCategory(2, tree)?.name).toBe('c2')
  expect(findCategory('7', tree)).toBeUndefined()
})

test('the catch-all category ends the list and the others keep their order', () => {
  expect(withCatchAllLast(tree).map(({ id }) => id)).toEqual([1, 2, 0])
  expect(withCatchAllLast([category(3), category(1)]).map(({ id }) => id)).toEqual([3, 1])
})

test("a report's tariff replaces the limits without touching the stored tree", () => {
  const stored = structuredClone(tree)
  const own = { id: 7, pivot: { max_amount: 12, pay_max: 1 } }
  const flat = getCategoriesFromTariff({ categories: [own] }, tree)
  expect(flat.map(({ id, tariffs }) => [id, tariffs?.length])).toEqual([
    [1, 0],
    [7, 1],
    [2, 0],
    [0, 0],
    [2, 0],
  ])
  expect(flat[1]?.tariffs).toEqual([{ pivot: own.pivot }])
  expect(tree).toEqual(stored)
})
