import { filter } from 'lodash-es'
import { apiPath } from '../core/config/global'
import { readList } from '../core/files/read_list'
import type { Category } from '../core/records/category'
import { type Answer, apiProvider, type Headers } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'
import { findCategory, getCategoriesAtRootLevel, getCategoriesFromTariff } from './category_tree'

/** The company's categories. The file store hands the same records to every reader: nobody changes them. */
export const categoryRepository = {
  fileName: 'categories',

  findCategory,
  getCategoriesAtRootLevel,
  getCategoriesFromTariff,

  getCategoriesFromApi(headers?: Headers, params?: Record<string, unknown>): Promise<Answer<Category[]>> {
    return apiProvider.sendRequest('GET', withParams(apiPath('categories'), params), headers)
  },

  getCategoryFromApi(
    id: number | string,
    headers?: Headers,
    params?: Record<string, unknown>,
  ): Promise<Answer<Category>> {
    return apiProvider.sendRequest('GET', withParams(apiPath('categories', id), params), headers)
  },

  /** Only those that have all the given values, and of these the first `limit`. */
  async getCategoriesFromFile(filters?: Partial<Category> | null, limit?: number): Promise<Category[]> {
    const categories = await readList<Category>(categoryRepository.fileName)
    const matching = filters ? filter(categories, filters) : categories
    return limit ? matching.slice(0, limit) : matching
  },

  /** An empty record when there is none. */
  async getCategoryById(id: number | string): Promise<Category | Record<string, never>> {
    return findCategory(Number.parseInt(String(id), 10), await categoryRepository.getCategoriesFromFile()) ?? {}
  },
}

export type CategoryRepository = typeof categoryRepository
