import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import type { Category } from '../core/records/category'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'
import { saveJSONInLocalStorage } from '../core/storage'
import { categoryRepository } from './category_repository'
import { withCatchAllLast } from './category_tree'

const withFieldsAndTariffs = {
  with: 'categoryCompanyFields,tariffs,children.categoryCompanyFields,children.tariffs',
  paginate: 0,
  parent: null,
}

export const categoryController = {
  /** Replaces the stored categories; a failure leaves the old ones in use. */
  async downloadCategoriesWithFields(): Promise<Category[]> {
    const path = withParams(apiPath('categories'), withFieldsAndTariffs)
    const answer = await apiProvider.sendRequest<Answer<Category[]>>('GET', path, companyHeader())
    const categories = withCatchAllLast(dataOf(answer))
    saveJSONInLocalStorage(categories, 'categories')
    return file_manager.writeJSONInFile(categoryRepository.fileName, categories, null)
  },
}

export type CategoryController = typeof categoryController
