import { getActiveCompanyId } from '../core/current_user'
import { features } from '../core/features'
import { notBuilt } from '../core/registry'
import { app_history } from '../navigation/history'
import { getCategoriesFromFile } from './categories'

/** So many fit on the screen. */
const tiles = 12

/** The categories for a new expense; allowances take the last tile where the user has some. */
export async function load() {
  const showAllowances = mayBeAllowance() && notBuilt('allowanceRepository.findAllowance', false)
  const categories = await getCategoriesFromFile(null, showAllowances ? tiles - 1 : tiles)
  return { categories, showAllowances }
}

/** Not what was paid with the company's card, or came by mail. */
const mayBeAllowance = () =>
  features.hasFeature(features.FEATURE_ALLOWANCES, getActiveCompanyId()) && !app_history.comesFromAnExternalSource()
