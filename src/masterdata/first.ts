import { offer, register } from '../core/registry'
import { addHelpers } from '../ui/templates'
import { getCategoriesFromApi, getCategoriesFromFile, getCategoryById, getCategoryFromApi } from './categories'
import { categoriesHelper } from './category_helpers'
import { findCategory, getCategoriesFromTariff } from './category_tree'
import { getCompanyCustomFields, getEntitiesByIds, getEntitiesWithFieldsFromApi, getEntityById } from './entities'
import { getEntitiesPermissionsConfigForList } from './field_configuration'

export const categoryRepository = {
  findCategory,
  getCategoriesFromTariff,
  getCategoriesFromApi,
  getCategoryFromApi,
  getCategoriesFromFile,
  getCategoryById,
}
export const entityController = {
  getEntitiesWithFieldsFromApi,
  getEntityById,
  getEntitiesByIds,
  getCompanyCustomFields,
  getEntitiesPermissionsConfigForList,
}

// Home shows expenses by category and kind.
register('categoriesHelper', offer(categoriesHelper, 'getTypeCategoryIcon'))
register('categoryRepository', categoryRepository)
register('entityController', entityController)
addHelpers(categoriesHelper)
