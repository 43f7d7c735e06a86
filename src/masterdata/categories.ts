import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { Category } from '../core/records/category'
import { dataOf } from '../core/requests/answers'
import type { Answer, Headers } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { saveJSONInLocalStorage } from '../core/storage'
import { findCategory, withCatchAllLast } from './category_tree'

const fileName = 'categories'

const withFieldsAndTariffs = {
  with: 'categoryCompanyFields,tariffs,children.categoryCompanyFields,children.tariffs',
  paginate: 0,
  parent: null,
}

/** Replaces the stored categories; a failure leaves the old ones in use. */
export async function downloadCategoriesWithFields(): Promise<Category[]> {
  const answer = await ask<Answer<Category[]>>(apiPath('categories'), companyHeader(), withFieldsAndTariffs)
  const categories = dataOf(answer) && withCatchAllLast(dataOf(answer))
  saveJSONInLocalStorage(categories, 'categories')
  return file_manager.writeJSONInFile(fileName, categories, null)
}

export const getCategoriesFromApi = (
  headers?: Headers,
  params?: Record<string, unknown>,
): Promise<Answer<Category[]>> => ask(apiPath('categories'), headers, params)

export const getCategoryFromApi = (
  id: number | string,
  headers?: Headers,
  params?: Record<string, unknown>,
): Promise<Answer<Category>> => ask(apiPath('categories', id), headers, params)

/**
 * Only those that have all the given values, and of these the first `limit`. The file store hands the same records to
 * every reader: nobody changes them.
 */
export async function getCategoriesFromFile(filters?: Partial<Category> | null, limit?: number): Promise<Category[]> {
  const categories = await readList<Category>(fileName)
  const wanted = Object.entries(filters ?? {})
  const matching = categories.filter((category) =>
    wanted.every(([name, value]) => Reflect.get(category, name) === value),
  )
  return limit ? matching.slice(0, limit) : matching
}

/** An empty record when there is none. */
export async function getCategoryById(id: number | string): Promise<Category | Record<string, never>> {
  return findCategory(Number.parseInt(String(id), 10), await getCategoriesFromFile()) ?? {}
}
